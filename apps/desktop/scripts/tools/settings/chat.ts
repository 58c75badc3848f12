import { $ } from "../../base/dom";
import { html } from "../../base/html";
import { server } from "../../core/server";
import { REQUEST_CHANNEL } from "../../core/settings";
import { withButton } from "../../ui/fields/with-button";
import { type SettingsPart, settingCaption, settingLine, settingTitle } from "./part";

/** Nobody can change it on its way: it is encrypted, or never leaves this computer. */
export function isSecure(address: string): boolean {
  const { protocol, hostname = "" } = URL.parse(address) ?? {};
  return protocol === "https:" || (protocol === "http:" && ["127.0.0.1", "localhost"].includes(hostname));
}

/** Requests are told in the chat only for people whose own account the server may ask about their channels. */
export const chatPart: SettingsPart = {
  view: () => html`
    ${settingTitle("슬랙")}
    ${settingCaption(html`업무요청을 슬랙 <b>#업무요청-및-업무공유</b> 에도 알립니다 — 보내는 것은 KOVARIN OS 봇이지만, 서버가 「내가 그 채널에 있는지」를 내 슬랙으로 확인해서 한 번은 연결이 필요합니다`)}
    ${settingLine(
      "내 슬랙 연결",
      html`<span role="status" data-status>확인하는 중…</span>`,
      html`<button type="button" class="btn sm pri" data-connect disabled>연결하기</button>`,
    )}`,
  wire(box) {
    const status = $("[data-status]", box);
    const button = $<HTMLButtonElement>("[data-connect]", box);
    if (!status || !button) return;
    const say = (text: string): void => {
      status.textContent = text;
    };

    const look = async (): Promise<void> => {
      const { client } = server;
      if (!client?.connected || !client.slackStatus) {
        say("서버에 연결된 뒤에 확인할 수 있어요");
        return;
      }
      try {
        const { connected } = await client.slackStatus({});
        const told = REQUEST_CHANNEL
          ? "업무요청이 슬랙에도 올라갑니다"
          : "다만 올릴 채널이 정해지지 않아, 업무요청은 슬랙에 안 올라갑니다";
        say(connected ? `연결됨 — ${told}` : "아직 연결 안 됨 — 지금은 업무요청이 슬랙에 안 올라갑니다");
        if (connected) button.textContent = "다시 연결";
        button.classList.toggle("pri", !connected);
        button.disabled = false;
      } catch {
        say("상태를 확인하지 못했어요");
      }
    };

    const connect = async (): Promise<void> => {
      say("주소 받는 중…");
      const address = await server.client?.slackConnectUrl?.({}).catch(() => undefined);
      if (address?.url && isSecure(address.url)) {
        window.open(address.url, "_blank", "noopener");
        say("새 창에서 허락한 뒤, 설정을 다시 열어 확인해 주세요");
      } else say("연결 주소를 받지 못했어요 — 잠시 뒤 다시 눌러 주세요");
    };

    void look();
    button.addEventListener("click", async () => {
      await withButton(button, connect);
      button.textContent = "연결하기";
    });
  },
};
