/** What differs between deployments of this client. Every value is a build setting that begins with "ZQ_"; see the README. */

export type PortalName = "desk" | "client" | "broker" | "capital" | "gate";

/** The port each portal has on a developer's machine. */
export const PORTAL_DEV_PORTS: Record<PortalName, number> = {
  desk: 5173,
  client: 5190,
  broker: 5191,
  capital: 5192,
  gate: 5195,
};

export interface DeploymentSettings {
  /** The back end's address; empty means "/api" on the page's own origin. */
  apiBase: string;
  /** The domain whose sub-domains are the portals, and whose bare and "www" hosts are the public site. */
  portalDomain: string;
  /** The portals' names at the app-hosting service: this, a hyphen and the portal. */
  hostedAppPrefix: string;
  /** The hosting service's two domains; addresses are built with the first. */
  hostedAppDomains: readonly string[];
  /** The public site's name at the hosting service, when it has one. */
  hostedPublicSite: string;
  portalUrls: Record<PortalName, string>;
  publicSite: string;
  /** Where members find the House's apps, as they should type it. */
  downloadAddress: string;
  iosAppStoreUrl: string;
  androidPlayStoreUrl: string;
  androidDirectApkUrl: string;
  /** Sites whose listings are filed from a bare link; their sub-domains count too. */
  propertyPortalDomains: readonly string[];
  /** The hosts of the player pages that two public video services offer for other sites. */
  youtubePlayerHost: string;
  vimeoPlayerHost: string;
  /** The hosts of the web mail in which members answer the House's letters. */
  gmailHost: string;
  outlookWorkHost: string;
  outlookPersonalHost: string;
  /** Where web mail for work was before; older links still lead there. */
  outlookFormerHost: string;
  /** The domain of the mailboxes that the House keeps for members. */
  hostedMailDomain: string;
  /** Where the House reads its mail. */
  deskEmail: string;
  /** Where members of a mail service that can't be told to forget the House take its access back themselves. */
  mailAccessPages: readonly string[];
  /** Names of speech and AI services that no failure shown to a member may carry. */
  hiddenVendorNames: readonly string[];
  /** The domain of the storage service that large uploads may go to; it never sees the session. */
  cloudStorageDomain: string;
  /** The script of the live map's service; empty means the back end's own. */
  mapsScript: string;
  /** The client configuration of a hosted realtime database, as JSON; empty means the back end's own. */
  realtimeProject: string;
  /** Tells devices in a call their own public address, where the House names no such server itself. */
  stunServer: string;
  /** What an accepted store link begins with. */
  iosStorePrefix: string;
  androidStorePrefix: string;
  /** The packaged mobile app: its identifier on both stores, its team there and its signing certificate. */
  nativeAppPackageId: string;
  nativeAppTeamId: string;
  nativeAppCertificate: string;
}

/** Reads the settings from a record of build settings. Without a domain the portals are those of this machine. */
export function readDeploymentSettings(given: Record<string, unknown>): DeploymentSettings {
  const setting = (name: string, otherwise: string) => {
    const value = given[name];
    return typeof value === "string" && value.trim() ? value.trim() : otherwise;
  };
  const deployedDomain = setting("ZQ_PORTAL_DOMAIN", "");
  const portalDomain = deployedDomain || "zorvqent.example";
  const portalUrl = (portal: PortalName) =>
    setting(
      `ZQ_${portal.toUpperCase()}_URL`,
      deployedDomain ? `https://${portal}.${deployedDomain}` : `http://localhost:${PORTAL_DEV_PORTS[portal]}`,
    );
  return {
    apiBase: setting("ZQ_API_BASE_URL", ""),
    portalDomain,
    hostedAppPrefix: setting("ZQ_HOSTED_APP_PREFIX", "zorv-qent"),
    hostedAppDomains: setting("ZQ_HOSTED_APP_DOMAINS", "apps.example,sites.example").split(/[\s,]+/),
    hostedPublicSite: setting("ZQ_HOSTED_PUBLIC_SITE", ""),
    portalUrls: {
      desk: portalUrl("desk"),
      client: portalUrl("client"),
      broker: portalUrl("broker"),
      capital: portalUrl("capital"),
      gate: portalUrl("gate"),
    },
    publicSite: setting("ZQ_PUBLIC_SITE_URL", `https://${portalDomain}`),
    downloadAddress: setting("ZQ_DOWNLOAD_ADDRESS", `${portalDomain}/download`),
    iosAppStoreUrl: setting("ZQ_IOS_APP_STORE_URL", ""),
    androidPlayStoreUrl: setting("ZQ_ANDROID_PLAY_STORE_URL", ""),
    androidDirectApkUrl: setting("ZQ_ANDROID_APK_URL", ""),
    propertyPortalDomains: setting(
      "ZQ_PROPERTY_PORTAL_DOMAINS",
      "harbour-homes.example,gulf-keys.example,palm-and-pine.example",
    ).split(/[\s,]+/),
    youtubePlayerHost: setting("ZQ_YOUTUBE_PLAYER_HOST", "www.youtube-nocookie.com"),
    vimeoPlayerHost: setting("ZQ_VIMEO_PLAYER_HOST", "player.vimeo.com"),
    gmailHost: setting("ZQ_GMAIL_HOST", "mail.google.com"),
    outlookWorkHost: setting("ZQ_OUTLOOK_WORK_HOST", "outlook.office.com"),
    outlookPersonalHost: setting("ZQ_OUTLOOK_PERSONAL_HOST", "outlook.live.com"),
    outlookFormerHost: setting("ZQ_OUTLOOK_FORMER_HOST", "outlook.office365.com"),
    hostedMailDomain: setting("ZQ_HOSTED_MAIL_DOMAIN", `mail.${portalDomain}`),
    deskEmail: setting("ZQ_DESK_EMAIL", `desk@${portalDomain}`),
    mailAccessPages: setting(
      "ZQ_MAIL_ACCESS_PAGES",
      "https://account.live.com/consent/Manage https://myapps.microsoft.com/",
    ).split(/[\s,]+/),
    hiddenVendorNames: setting("ZQ_HIDDEN_VENDOR_NAMES", "")
      .split(",")
      .flatMap((name) => name.trim() || []),
    cloudStorageDomain: setting("ZQ_CLOUD_STORAGE_DOMAIN", "storage.example"),
    mapsScript: setting("ZQ_MAPS_SCRIPT_URL", ""),
    realtimeProject: setting("ZQ_REALTIME_PROJECT_CONFIG", ""),
    stunServer: setting("ZQ_STUN_SERVER", "stun:stun.l.google.com:19302"),
    iosStorePrefix: setting("ZQ_IOS_STORE_PREFIX", "https://apps.apple.com/"),
    androidStorePrefix: setting("ZQ_ANDROID_STORE_PREFIX", "https://play.google.com/"),
    nativeAppPackageId: setting("ZQ_NATIVE_APP_PACKAGE_ID", "example.zorvqent.app"),
    nativeAppTeamId: setting("ZQ_NATIVE_APP_TEAM_ID", "ZORVQENT00"),
    nativeAppCertificate: setting("ZQ_NATIVE_APP_CERTIFICATE", Array(32).fill("00").join(":")),
  };
}

export const deployment = readDeploymentSettings(import.meta.env ?? {});
