import type { FontService } from "@shared/design/fonts/stylesheets";
import { RELEASE } from "@shared/start/release";

/** The page's settings, fixed at load time. URLs have no trailing slash. */
export interface AppConfig extends FontService {
  /** The URL of the platform's API, including the version path. */
  readonly backendUrl: string;
  /** The URL of the platform's web site. */
  readonly webUrl: string;
  readonly authServiceUrl: string;
  /** The sign-in service's public client key; not a secret. */
  readonly authServiceKey: string;
  readonly productName: string;
  readonly version: string;
  /** Download pages of the phone apps; empty if there are none. */
  readonly androidAppUrl: string;
  readonly iosAppUrl: string;
  /** The iOS app's id in its store; empty if the app is not there. */
  readonly iosAppId: string;
  /** The page where testers get new versions of the iOS app; empty if there is none. */
  readonly iosTestAppUrl: string;
  /** The model provider's page about its safety checks; empty if there is none. */
  readonly providerSafetyUrl: string;
  /** The quickstart of the live voice service; empty if there is none. */
  readonly liveVoiceDocsUrl: string;
  /** The page on which the image service's users create API keys; empty if there is none. */
  readonly imageServiceUrl: string;
  /** The URL of a local stand-in for the model router that fast mode uses; empty to use the real one. */
  readonly modelRouterUrl: string;
  /** The page of the browser extension in its store; empty if it is not published. */
  readonly chromeExtensionUrl: string;
  /** The guide to installing a container runtime for the local VM. */
  readonly containerRuntimeGuideUrl: string;
  /** The page where members of an organisation sign in. */
  readonly organizationPortalUrl: string;
  /** A service that returns a site's icon for the query parameters `domain` and `sz`; empty if there is none. */
  readonly faviconServiceUrl: string;
}

type SettingName =
  | "backendUrl"
  | "webUrl"
  | "authServiceUrl"
  | "authServiceKey"
  | "fontStylesheetUrl"
  | "fontFilesUrl"
  | "androidAppUrl"
  | "iosAppUrl"
  | "iosAppId"
  | "iosTestAppUrl"
  | "providerSafetyUrl"
  | "liveVoiceDocsUrl"
  | "imageServiceUrl"
  | "modelRouterUrl"
  | "chromeExtensionUrl"
  | "containerRuntimeGuideUrl"
  | "organizationPortalUrl"
  | "faviconServiceUrl"
  | "providerPages"
  | "selfHostingGuideUrl"
  | "samplePhotoUrl"
  | "codeMode"
  | "analyticsUrl"
  | "analyticsKey"
  | "testing";

/** Settings from a meta tag that the server added to the page. They override the build-time values. */
const served = readServedSettings();

/** A setting from the served page or the build. Returns the fallback if it is missing or blank. */
export function buildSetting(name: SettingName, fallback: string): string {
  const value =
    served[name] ?? import.meta.env[`VITE_${name.replace(/[A-Z]/g, (letter) => `_${letter}`).toUpperCase()}`];
  return typeof value === "string" && value.trim() !== "" ? value.trim() : fallback;
}

export const APP_CONFIG: AppConfig = {
  backendUrl: withoutEndSlashes(buildSetting("backendUrl", "http://127.0.0.1:4870/v1")),
  webUrl: withoutEndSlashes(buildSetting("webUrl", "http://127.0.0.1:4870")),
  authServiceUrl: buildSetting("authServiceUrl", "http://127.0.0.1:4870/sign-in"),
  authServiceKey: buildSetting("authServiceKey", ""),
  fontStylesheetUrl: withoutEndSlashes(buildSetting("fontStylesheetUrl", "")),
  fontFilesUrl: withoutEndSlashes(buildSetting("fontFilesUrl", "")),
  productName: "Orvane Zoravar",
  version: RELEASE?.version ?? "0.1.63",
  androidAppUrl: buildSetting("androidAppUrl", ""),
  iosAppUrl: buildSetting("iosAppUrl", ""),
  iosAppId: buildSetting("iosAppId", ""),
  iosTestAppUrl: buildSetting("iosTestAppUrl", ""),
  providerSafetyUrl: buildSetting("providerSafetyUrl", ""),
  liveVoiceDocsUrl: buildSetting("liveVoiceDocsUrl", ""),
  imageServiceUrl: buildSetting("imageServiceUrl", ""),
  modelRouterUrl: buildSetting("modelRouterUrl", ""),
  chromeExtensionUrl: buildSetting("chromeExtensionUrl", ""),
  containerRuntimeGuideUrl: buildSetting("containerRuntimeGuideUrl", "https://podman.io/docs/installation"),
  organizationPortalUrl: withoutEndSlashes(buildSetting("organizationPortalUrl", "https://admin.example.com")),
  faviconServiceUrl: buildSetting("faviconServiceUrl", ""),
};

/** Whether the app was started for tests, which exposes test-only features. */
export const IS_TEST_START = buildSetting("testing", "") === "1";

function withoutEndSlashes(address: string): string {
  return address.replace(/\/+$/, "");
}

function readServedSettings(): Readonly<Record<string, unknown>> {
  const text = globalThis.document?.querySelector('meta[name="orvane-settings"]')?.getAttribute("content");
  try {
    const settings: unknown = JSON.parse(text ?? "{}");
    return typeof settings === "object" && settings !== null ? { ...settings } : {};
  } catch {
    return {};
  }
}
