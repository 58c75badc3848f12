import { html } from "../../scripts/base/html";

/** A still of the brand's street interview, drawn: it needs no file of its own and stays sharp on every screen. */
export const street = html`<svg class="street" viewBox="0 44 400 500" preserveAspectRatio="xMidYMid slice" aria-hidden="true">
<defs>
<linearGradient id="sky" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#2b2350"/><stop offset=".5" stop-color="#b2446a"/><stop offset="1" stop-color="#ff9a5c"/></linearGradient>
<linearGradient id="shade" x1="0" y1="0" x2="0" y2="1"><stop offset=".5" stop-color="#14121c" stop-opacity="0"/><stop offset="1" stop-color="#14121c" stop-opacity=".92"/></linearGradient>
</defs>
<rect width="400" height="560" fill="url(#sky)"/>
<circle cx="292" cy="196" r="46" fill="#ffd9a0"/>
<path d="M0 150h58v-34h46v60h40v324H0zM256 236h42v-52h52v-40h50v356H256z" fill="#3a2650"/>
<path d="M118 214h46v-30h38v46h52v270H118z" fill="#52305c"/>
<g fill="#ffc47a"><path d="M14 176h12v16H14zM38 176h12v16H38zM72 140h12v16H72zM14 214h12v16H14zM72 178h12v16H72zM38 252h12v16H38zM310 206h12v16h-12zM364 168h12v16h-12zM340 206h12v16h-12zM364 206h12v16h-12zM364 282h12v16h-12zM132 240h10v14h-10zM176 210h10v14h-10z"/></g>
<path d="M0 400h400v160H0z" fill="#241a33"/>
<path d="M118 500c0-92 26-138 88-138s90 46 90 138v60H118z" fill="#f4efe6"/>
<path d="M176 356h60v24c0 18-60 18-60 0z" fill="#e3a57f"/>
<path d="M142 372c-18-120 4-188 64-188s84 66 66 188c-18 12-112 12-130 0z" fill="#2a1a24"/>
<path d="M162 264c0-36 18-54 44-54s44 18 44 54c0 52-18 88-44 88s-44-36-44-88z" fill="#f2bd97"/>
<path d="M158 276c0-52 22-72 58-70 26 2 38 26 38 66-18-8-32-22-40-42-10 24-30 40-56 46z" fill="#2a1a24"/>
<g fill="none" stroke="#2a1a24" stroke-width="4" stroke-linecap="round"><path d="M180 286q7-7 14 0M218 286q7-7 14 0"/><path d="M193 320q13 13 27 0" stroke="#b2445a"/></g>
<g fill="#ee8f7d" opacity=".6"><circle cx="177" cy="304" r="8"/><circle cx="236" cy="304" r="8"/></g>
<path d="M296 500c-2-50-14-80-34-100l22-26c34 24 56 70 58 126v60h-46z" fill="#e6dfd2"/>
<path d="M260 404c-10-14-6-34 8-40s30 6 28 24-24 32-36 16z" fill="#f2bd97"/>
<rect x="262" y="306" width="34" height="74" rx="9" fill="#fff"/><rect x="269" y="290" width="20" height="18" rx="4" fill="#e8491d"/><path d="M269 334h20M269 344h14" stroke="#e8491d" stroke-width="4" stroke-linecap="round"/>
<path d="M0 560v-60c8-42 30-70 66-88l28 36c-18 14-26 32-28 52v60z" fill="#e8491d"/>
<path d="m62 408 24-18c14-4 24 12 16 24l-22 26z" fill="#d99873"/>
<path d="m78 424 52-62" stroke="#15141a" stroke-width="15" stroke-linecap="round"/>
<circle cx="138" cy="352" r="19" fill="#15141a"/><path d="m101 372 22 19-17 20-22-19z" fill="#fff"/><path d="m98 389 5 11 9-6" fill="none" stroke="#e8491d" stroke-width="4" stroke-linecap="round" stroke-linejoin="round"/>
<rect y="44" width="400" height="500" fill="url(#shade)"/>
</svg>`;
