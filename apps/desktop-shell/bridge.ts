import type { BridgeRequests, HeldSession, RequestName } from "../../contracts/bridge";
import { isInternalUrl } from "./addresses";

type Handler<N extends RequestName> = (
  ...values: Parameters<BridgeRequests[N]>
) => ReturnType<BridgeRequests[N]> | Promise<ReturnType<BridgeRequests[N]>>;

/** The handlers of some groups of the bridge, such as `Handlers<"kvosUpdate">`. */
export type Handlers<G extends string> = {
  [N in RequestName as N extends `${G}.${string}` ? N : never]: Handler<N>;
};

export type AllHandlers = { [N in RequestName]: Handler<N> };

/** Answers a request, once it is clear that it comes from the application's own page. */
export async function answerRequest(
  handlers: AllHandlers,
  origins: readonly string[],
  name: string,
  values: readonly unknown[],
  sender: string,
): Promise<unknown> {
  if (!isInternalUrl(sender, origins))
    throw new Error(
      name.startsWith("kvosPyxi.") ? "허용되지 않은 픽셈 호출입니다." : "허용되지 않은 화면의 요청입니다.",
    );
  if (!Object.hasOwn(handlers, name)) throw new Error(`unknown request: ${name}`);
  const handler = handlers[name as RequestName] as (...given: readonly unknown[]) => unknown;
  return handler(...values);
}

/** Keeps the sign-in across reloads of the page. It lives in this process alone and is never written down. */
export function sessionHold(): Handlers<"kvosSession"> {
  let held: Omit<HeldSession, "locked"> | null = null;
  let locked = false;
  return {
    "kvosSession.get": () => held && { ...held, locked },
    "kvosSession.set"(session) {
      held = session?.token
        ? { token: String(session.token), user: session.user ? { ...session.user } : null }
        : null;
      if (!held) locked = false;
      return true;
    },
    "kvosSession.setLocked"(flag) {
      locked = Boolean(flag);
      return true;
    },
  };
}
