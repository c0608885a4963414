import { Children, type ComponentPropsWithRef, isValidElement, type PropsWithChildren, type ReactNode } from "react";
import { disguisedHost, safeExternalUrl } from "../../shell/links/externalAddress";
import { openExternalUrl } from "../../shell/links/openExternalUrl";
import { classNames } from "../styles/classNames";
import styles from "./ExternalLink.module.css";

interface ExternalLinkProps extends Omit<ComponentPropsWithRef<"a">, "onClick" | "target" | "rel"> {
  href: string;
  /** Whether an unencrypted address may be opened. */
  allowHttp?: boolean;
}

/** The words of a link, also those in bold. */
const wordsIn = (children: ReactNode): string =>
  Children.toArray(children)
    .map((child) => (isValidElement<PropsWithChildren>(child) ? wordsIn(child.props.children) : child))
    .join("");

/**
 * A link that leaves the system. An address that may not be opened is shown as plain text, and the real host stands behind
 * words that name another. Words that are written backwards don't turn it.
 */
export function ExternalLink({ href, allowHttp = true, className, children, ...link }: ExternalLinkProps) {
  // Without `href`, for a middle click follows it past every handler.
  const address = safeExternalUrl(href, { allowHttp }) ?? undefined;
  const host = address && disguisedHost(wordsIn(children), address);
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
