import { desktopBridge, isNativeIos } from "@/lib/bridge/bridge";
import { isWebAddress, openInAppBrowser } from "./in-app-browser";

/** Opens an outside address where the person reads web pages: the browser, or on the phone the app's own one. */
export function openLink(address: string): void {
  if (isNativeIos() && isWebAddress(address)) void openInAppBrowser(address);
  else openExternalLink(address);
}

/** Opens an address in the person's browser. */
export function openExternalLink(address: string): void {
  const bridge = desktopBridge();
  if (bridge?.openExternal) bridge.openExternal(address);
  else window.open(address, "_blank", "noopener,noreferrer");
}

/** The legal page of the platform's web site, without the site's own frame around it. */
export function legalPageUrl(webUrl: string, tab: "terms" | "privacy"): string {
  return `${webUrl}/legal?tab=${tab}&embed=app`;
}

export function documentationUrl(webUrl: string): string {
  return `${webUrl}/docs`;
}
