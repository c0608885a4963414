import { deployment } from "../../src/shell/deploymentSettings";
import { PORTAL_LABELS, type PortalName } from "../../src/shell/portalNames";
import { html } from "../markup";
import { housePage } from "./housePage";

const style = `
main { min-height: 100dvh; display: grid; place-items: center; padding: 32px 20px;
  background: radial-gradient(60% 45% at 50% 34%, #17120a, transparent 70%); }
.column { width: min(420px, 100%); display: grid; gap: 24px; text-align: center; }
.name { font-size: 26px; }
.section { padding: 26px 24px 28px; }
h1 { margin: 0; font: 500 var(--zq-size-title) / 1.3 var(--zq-head); letter-spacing: 0.06em; }
p { margin: 10px 0 0; color: var(--zq-mut); }
a { text-decoration: none; }
`;

// The gate hands a session over in the address; it must not stay there. Inside the installed gate's frame the way back
// is a message: following the link would open a gate within the gate.
const script = `
if (location.hash.includes("token=")) history.replaceState(null, "", location.pathname + location.search);
const back = document.querySelector("a");
back.addEventListener("click", (event) => {
  if (window.parent === window) return;
  event.preventDefault();
  window.parent.postMessage({ type: "zq:standalone-logout" }, new URL(back.href).origin);
});
`;

/** The page of a desk that isn't part of this product: it names the desk and leads back to the gate. */
export const portalPage = (portal: PortalName): string =>
  housePage({
    title: `${PORTAL_LABELS[portal]} · Zorv Qent`,
    style,
    script,
    body: html`<main><div class="column">
<div class="mark"><div class="name">ZORV QENT</div></div>
<section class="section">
<h1>${PORTAL_LABELS[portal]}</h1>
<p>This desk has a terminal of its own, which is not part of this installation. You were admitted; nothing more happens here.</p>
</section>
<a class="button full" href="${deployment.portalUrls.gate}/">Back to the gate</a>
</div></main>`,
  });
