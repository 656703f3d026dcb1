import { desktopBridge, isNativeIos } from "@/lib/bridge/bridge";
import { isWebAddress, openInAppBrowser } from "./in-app-browser";

/** Opens an external URL in the user's browser, or in the in-app browser on iOS. */
export function openLink(address: string): void {
  if (isNativeIos() && isWebAddress(address)) void openInAppBrowser(address);
  else openExternalLink(address);
}

/** Opens a URL in the user's browser, never in the in-app one. */
export function openExternalLink(address: string): void {
  const bridge = desktopBridge();
  if (bridge?.openExternal) bridge.openExternal(address);
  else window.open(address, "_blank", "noopener,noreferrer");
}

/** The platform's legal page, without the site's navigation. */
export function legalPageUrl(webUrl: string, tab: "terms" | "privacy"): string {
  return `${webUrl}/legal?tab=${tab}&embed=app`;
}

export function documentationUrl(webUrl: string): string {
  return `${webUrl}/docs`;
}
