import type { ReactNode } from "react";
import { ExternalLink } from "../../ui/primitives/ExternalLink";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import styles from "./SiteLink.module.css";

interface SiteLinkProps {
  /** An address that `safeHttpsUrl` accepted. */
  address: string;
  children: ReactNode;
  className?: string;
  "aria-label"?: string;
}

/** A link to a page of the public web, with the sign of leaving the House. */
export function SiteLink({ address, children, ...link }: SiteLinkProps) {
  return (
    <ExternalLink {...link} href={address} allowHttp={false}>
      {children}
      <span className={styles.out}>
        <SignGlyph sign="arrowOut" size={9} />
      </span>
    </ExternalLink>
  );
}
