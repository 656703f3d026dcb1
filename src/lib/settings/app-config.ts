/** The settings of the page, fixed when its code loads. Addresses carry no slash at the end. */
export interface AppConfig {
  /** The platform's API, with its version path. */
  readonly backendUrl: string;
  /** The platform's web site. */
  readonly webUrl: string;
  readonly authServiceUrl: string;
  /** What the sign-in service's client presents; no secret. */
  readonly authServiceKey: string;
  readonly productName: string;
  readonly version: string;
  /** Where the phone apps are to be had; empty where there are none. */
  readonly androidAppUrl: string;
  readonly iosAppUrl: string;
  /** Where the provider of the models explains its safety checks; empty where it does not. */
  readonly providerSafetyUrl: string;
}

type SettingName =
  | "backendUrl"
  | "webUrl"
  | "authServiceUrl"
  | "authServiceKey"
  | "androidAppUrl"
  | "iosAppUrl"
  | "providerSafetyUrl"
  | "codeMode"
  | "analyticsUrl"
  | "analyticsKey"
  | "testing";

/** What served the page may know better than the build where the platform is, and says so in the document. */
const served = readServedSettings();

/** A setting as the page was served or built with it; the fallback stands in for a missing or blank one. */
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
  productName: "Orvane Zoravar",
  version: "0.1.63",
  androidAppUrl: buildSetting("androidAppUrl", ""),
  iosAppUrl: buildSetting("iosAppUrl", ""),
  providerSafetyUrl: buildSetting("providerSafetyUrl", ""),
};

/** Whether this start is for tests, which see more than a person does. */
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
