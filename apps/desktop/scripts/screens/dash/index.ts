import { $ } from "../../base/dom";
import { html } from "../../base/html";
import { openPresPop } from "../../core/presence-pop";
import { VIEWS, WIRE } from "../../core/render";
import { find, S } from "../../core/store";

VIEWS.dash = () => html`
  <div class="head">
    <div class="grow">
      <h1 class="h1">홈</h1>
      <div class="sub">${find("staff", S.me)?.name ?? ""}님, 안녕하세요</div>
    </div>
    <button id="dash-me" class="btn" type="button" aria-haspopup="true"><span id="dash-pe"></span>근무 상태</button>
  </div>`;

WIRE.dash = (view) => $("#dash-me", view)?.addEventListener("click", openPresPop);
