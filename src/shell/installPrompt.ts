import { raise } from "./houseEvents";

/** The browser's offer to install the page as an app, kept until the member asks for it. */
export interface InstallPrompt extends Event {
  prompt(): Promise<unknown>;
  readonly userChoice: Promise<{ outcome: string }>;
}

declare global {
  interface Window {
    /** Filled by the page's own script, since the browser may make its offer before the application has loaded. */
    __zq_deferred_prompt?: InstallPrompt | null;
  }
  interface WindowEventMap {
    beforeinstallprompt: InstallPrompt;
  }
}

declare module "./houseEvents" {
  interface HouseEvents {
    "zq-install-prompt-ready": undefined;
    /** Runs the install action of the banner from elsewhere on the page. */
    "zq-trigger-install-click": undefined;
  }
}

export const keptInstallPrompt = (): InstallPrompt | null => window.__zq_deferred_prompt ?? null;

export function keepInstallPrompt(prompt: InstallPrompt | null): void {
  window.__zq_deferred_prompt = prompt;
}

export const askToInstall = () => raise("zq-trigger-install-click");
