import { buildSetting } from "@/lib/settings/app-config";
import { readStoredText, writeStoredText } from "@/lib/storage/stored";
import { AnalyticsClient } from "./client";

const FIRST_START_KEY = "vym-installed";
const OPT_OUT_KEY = "vym-analytics-opt-out";

let client: AnalyticsClient | undefined;

/** Usage analytics are on unless the user has opted out. */
export function analyticsEnabled(): boolean {
  return readStoredText(OPT_OUT_KEY) !== "1";
}

/** Records the start of the signed-in app, once per page. Does nothing if no analytics URL is configured. */
export function startAnalytics(): void {
  const address = buildSetting("analyticsUrl", "");
  if (client || !analyticsEnabled() || !address) return;
  client = new AnalyticsClient(address, buildSetting("analyticsKey", ""));
  const platform = globalThis.vyr ? "zoravar" : "browser";
  if (!readStoredText(FIRST_START_KEY)) {
    writeStoredText(FIRST_START_KEY, new Date().toISOString());
    trackEvent("app_first_open", { platform });
  }
  trackEvent("app_opened", { platform });
}

export function setAnalyticsEnabled(isOn: boolean): void {
  writeStoredText(OPT_OUT_KEY, isOn ? "0" : "1");
  if (isOn) startAnalytics();
}

export function trackEvent(name: string, properties: Readonly<Record<string, unknown>> = {}): void {
  if (analyticsEnabled()) client?.capture(name, properties);
}
