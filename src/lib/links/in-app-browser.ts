import { isNativeIos } from "@/lib/bridge/bridge";

const openWindow = globalThis.window?.open.bind(window);

export function isWebAddress(address: string): boolean {
  return /^https?:\/\//i.test(address);
}

/** Opens an address in the phone app's own browser, or in a new window where that fails. */
export async function openInAppBrowser(address: string): Promise<void> {
  try {
    const browser = globalThis.Capacitor?.Plugins?.Browser;
    if (!browser) throw new Error("The phone app offers no browser");
    await browser.open({ url: address, presentationStyle: "fullscreen" });
  } catch {
    openWindow?.(address, "_blank", "noopener");
  }
}

/**
 * In the iOS app a new window would leave the app, so links and scripts that open one get the app's own browser. Does
 * nothing elsewhere, and answers whether it did something.
 */
export function installPhoneLinkHandler(): boolean {
  if (!isNativeIos()) return false;
  window.open = (address, target, features) => {
    const text = String(address ?? "");
    if (isWebAddress(text)) {
      void openInAppBrowser(text);
      return null;
    }
    return text === "" || text === "about:blank" ? windowStandIn() : (openWindow?.(address, target, features) ?? null);
  };
  document.addEventListener("click", openLinkInApp, { capture: true });
  return true;
}

function openLinkInApp(event: MouseEvent): void {
  const link = event.target instanceof Element ? event.target.closest("a") : null;
  if (event.button !== 0 || event.defaultPrevented || !link || !isWebAddress(link.href)) return;
  if (link.target !== "_blank" && new URL(link.href).origin === location.origin) return;
  event.preventDefault();
  void openInAppBrowser(link.href);
}

/** For scripts that open an empty window first and send it to its address later. */
function windowStandIn(): Window {
  const go = (address: string | URL) => {
    if (isWebAddress(String(address))) void openInAppBrowser(String(address));
  };
  const place = {
    replace: go,
    assign: go,
    get href() {
      return "about:blank";
    },
    set href(address: string) {
      go(address);
    },
  };
  const standIn = { close() {}, focus() {} };
  Object.defineProperty(standIn, "location", { get: () => place, set: go });
  return standIn as unknown as Window;
}
