import { html } from "../../base/html";
import { VIEWS } from "../../core/render";
import { find, S } from "../../core/store";

VIEWS.dash = () => html`
  <div class="head"><div>
    <h1 class="h1">홈</h1>
    <div class="sub">${find("staff", S.me)?.name ?? ""}님, 안녕하세요</div>
  </div></div>`;
