import { deployment } from "../../shell/deploymentSettings";

const { gmailHost, outlookWorkHost, outlookPersonalHost, outlookFormerHost } = deployment;

/** What a link begins with that opens a new letter in the member's web mail. */
export const MAIL_COMPOSE_PREFIXES: readonly string[] = [
  `https://${gmailHost}/mail/?view=cm&`,
  `https://${outlookWorkHost}/mail/deeplink/compose?`,
  `https://${outlookPersonalHost}/mail/0/deeplink/compose?`,
];

const TRUSTED_WEBMAIL_HOSTS: readonly string[] = [outlookWorkHost, outlookFormerHost, outlookPersonalHost, gmailHost];

const isPlain = (link: string) => !/[\s"'<>]/.test(link);

/** A compose link that the page may offer; undefined for any other. */
export function safeComposeLink(link: string | undefined): string | undefined {
  const isSafe = link && isPlain(link) && MAIL_COMPOSE_PREFIXES.some((prefix) => link.startsWith(prefix));
  return isSafe ? link : undefined;
}

/** A link into the member's web mail that the page may offer; undefined for any other. */
export function safeMailLink(link: string | undefined): string | undefined {
  if (!link || !isPlain(link) || !URL.canParse(link)) return undefined;
  const { protocol, hostname, username, password } = new URL(link);
  const isSafe = protocol === "https:" && TRUSTED_WEBMAIL_HOSTS.includes(hostname) && !username && !password;
  return isSafe ? link : undefined;
}
