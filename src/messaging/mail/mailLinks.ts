import { deployment } from "../../shell/deploymentSettings";

const { gmailHost, outlookWorkHost, outlookPersonalHost } = deployment;

/** What a link begins with that opens a new letter in the member's web mail. */
export const MAIL_COMPOSE_PREFIXES: readonly string[] = [
  `https://${gmailHost}/mail/?view=cm&`,
  `https://${outlookWorkHost}/mail/deeplink/compose?`,
  `https://${outlookPersonalHost}/mail/0/deeplink/compose?`,
];

/** A compose link that the page may offer; undefined for any other. */
export function safeComposeLink(link: string | undefined): string | undefined {
  const isSafe = link && !/[\s"'<>]/.test(link) && MAIL_COMPOSE_PREFIXES.some((prefix) => link.startsWith(prefix));
  return isSafe ? link : undefined;
}
