import { reloadPage } from "./reloadPage";

/** Says so when the application itself can't be loaded. Its styles are missing then too, so this brings its own. */
export function showLoadFailure(failure: unknown): void {
  console.error(failure);
  const root = document.getElementById("root");
  if (!root || root.hasChildNodes()) return;
  const notice = document.createElement("div");
  notice.setAttribute("role", "alert");
  notice.style.cssText =
    "display:grid;gap:16px;place-content:center;justify-items:center;min-height:100dvh;padding:24px;text-align:center;" +
    "color:#EDE6D6;font:14px/1.5 system-ui,sans-serif";
  notice.textContent = "Zorv Qent could not be loaded. Check your connection and try again.";
  const button = document.createElement("button");
  button.type = "button";
  button.textContent = "Try again";
  button.style.cssText =
    "padding:10px 20px;color:#C9A961;background:none;border:1px solid #C9A961;font:inherit;cursor:pointer";
  button.addEventListener("click", reloadPage);
  notice.append(button);
  root.append(notice);
}
