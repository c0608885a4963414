import { Children, type ComponentPropsWithRef } from "react";
import { disguisedHost, safeExternalUrl } from "../../shell/links/externalAddress";
import { openExternalUrl } from "../../shell/links/openExternalUrl";
import { classNames } from "../styles/classNames";
import styles from "./ExternalLink.module.css";

interface ExternalLinkProps extends Omit<ComponentPropsWithRef<"a">, "onClick" | "target" | "rel"> {
  href: string;
  /** Whether an unencrypted address may be opened. */
  allowHttp?: boolean;
}

/**
 * A link that leaves the system. An address that may not be opened is shown as plain text, and the real host stands behind
 * words that name another. Words that are written backwards don't turn it.
 */
export function ExternalLink({ href, allowHttp = true, className, children, ...link }: ExternalLinkProps) {
  // Without `href`, for a middle click follows it past every handler.
  const address = safeExternalUrl(href, { allowHttp }) ?? undefined;
  const words = Children.toArray(children).filter((child) => typeof child === "string");
  const host = address && disguisedHost(words.join(""), address);
  return (
    <a
      {...link}
      className={classNames(styles.link, className)}
      href={address}
      target="_blank"
      rel="noopener noreferrer"
      onClick={(click) => {
        if (!openExternalUrl(address, click, { allowHttp })) click.preventDefault();
      }}
    >
      {children}
      {host ? (
        <>
          {" ("}
          <bdi>{host}</bdi>)
        </>
      ) : null}
    </a>
  );
}
