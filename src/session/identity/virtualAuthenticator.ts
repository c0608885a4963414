import { cdp } from "vitest/browser";

/** Gives the page an authenticator for as long as the work takes. One that isn't touched lets every prompt run out. */
export async function withAuthenticator(work: () => Promise<void>, { touched = true } = {}): Promise<void> {
  await cdp().send("WebAuthn.enable");
  await cdp().send("WebAuthn.addVirtualAuthenticator", {
    options: {
      protocol: "ctap2",
      transport: "internal",
      hasResidentKey: true,
      hasUserVerification: true,
      isUserVerified: true,
      automaticPresenceSimulation: touched,
    },
  });
  try {
    await work();
  } finally {
    await cdp().send("WebAuthn.disable");
  }
}
