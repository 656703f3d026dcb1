import type { DesktopBridge } from "@shared/bridge";
import { ignored } from "@shared/errors/ignored";
import { desktopBridge, isNativeIos } from "@/lib/bridge/bridge";
import { showError } from "@/lib/notices/notices";
import { isWebAddress, openInAppBrowser } from "./in-app-browser";

/** Opens an external URL in the user's browser, or in the in-app browser on iOS. */
export function openLink(address: string): void {
  if (isNativeIos() && isWebAddress(address)) void openInAppBrowser(address);
  else openExternalLink(address);
}

/** Opens a URL in the user's default browser, never in the in-app one. If that fails, a notice shows the URL. */
export function openExternalLink(address: string): void {
  const bridge = desktopBridge();
  if (bridge?.openExternal) void openInDefaultBrowser(bridge.openExternal, address);
  else window.open(address, "_blank", "noopener,noreferrer");
}

async function openInDefaultBrowser(open: NonNullable<DesktopBridge["openExternal"]>, address: string): Promise<void> {
  const isOpen = await open(address).catch(ignored("the notice has the address to copy", false));
  if (isOpen === false) showError(address, { title: "The link could not be opened" });
}

/** The platform's legal page, without the site's navigation. */
export function legalPageUrl(webUrl: string, tab: "terms" | "privacy"): string {
  return `${webUrl}/legal?tab=${tab}&embed=app`;
}

export function documentationUrl(webUrl: string): string {
  return `${webUrl}/docs`;
}
