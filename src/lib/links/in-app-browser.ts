import { isNativeIos, phonePlugin } from "@/lib/bridge/bridge";

const openWindow = globalThis.window?.open.bind(window);

export function isWebAddress(address: string): boolean {
  return /^https?:\/\//i.test(address);
}

/** Opens a URL in the phone app's in-app browser, falling back to a new window. */
export async function openInAppBrowser(address: string): Promise<void> {
  try {
    const browser = phonePlugin("Browser");
    if (!browser) throw new Error("The phone app offers no browser");
    await browser.open({ url: address, presentationStyle: "fullscreen" });
  } catch {
    openWindow?.(address, "_blank", "noopener");
  }
}

/**
 * In the iOS app, redirects external links and `window.open` to the in-app browser, because a new window would leave
 * the app. Returns false and does nothing elsewhere.
 */
export function installPhoneLinkHandler(): boolean {
  if (!isNativeIos()) return false;
  window.open = (address, target, features) => {
    const text = String(address ?? "");
    if (isWebAddress(text)) {
      void openInAppBrowser(text);
      return null;
    }
    return text === "" || text === "about:blank" ? fakeWindow() : (openWindow?.(address, target, features) ?? null);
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

/** A fake window for scripts that open a blank window and set its location later. */
function fakeWindow(): Window {
  const openAddress = (address: string | URL) => {
    if (isWebAddress(String(address))) void openInAppBrowser(String(address));
  };
  const place = {
    replace: openAddress,
    assign: openAddress,
    get href() {
      return "about:blank";
    },
    set href(address: string) {
      openAddress(address);
    },
  };
  const standIn = { close() {}, focus() {} };
  Object.defineProperty(standIn, "location", { get: () => place, set: openAddress });
  return standIn as unknown as Window;
}
