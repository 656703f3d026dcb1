import { desktopBridge } from "@/lib/bridge/bridge";
import { isWebAddress } from "./in-app-browser";

/** Opens the page on which the user connects an account. Resolves to false if the page could not be opened. */
export async function openConnectionPage(address: string): Promise<boolean> {
  if (!isWebAddress(address)) return false;
  const bridge = desktopBridge();
  if (bridge?.openExternal) return (await bridge.openExternal(address)) !== false;
  // With "noopener", the browser would not report whether it blocked the window.
  const page = window.open("", "_blank");
  if (!page) return false;
  page.opener = null;
  page.location.replace(address);
  return true;
}
