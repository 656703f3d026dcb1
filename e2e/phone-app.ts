import type { BrowserContext, Page } from "playwright-core";

declare global {
  /** Controls the simulated phone of a page. */
  var phone: {
    emit(plugin: string, event: string, detail?: object): void;
    /** The plugin methods that the page has called, as "Plugin.method". */
    readonly calls: readonly string[];
    /** What the page has asked the on-screen keyboard to shrink. */
    readonly keyboardMode?: string;
  };
}

export interface PhoneAppOptions {
  /** The version in the phone's app store. The installed version is 1.0.0. */
  readonly storeVersion?: string;
}

/** Simulates the Android app in all pages of a browser context. */
export async function installPhoneApp(device: BrowserContext, { storeVersion = "1.0.0" }: PhoneAppOptions = {}) {
  await device.addInitScript((storeVersion) => {
    const listeners = new Map<string, Set<(detail: unknown) => void>>();
    const calls: string[] = [];
    const token = "phone-1";
    const emit = (plugin: string, event: string, detail?: object) => {
      for (const listener of listeners.get(`${plugin}.${event}`) ?? []) listener(detail);
    };
    const responses: Record<string, unknown> = {
      "AppUpdate.getAppUpdateInfo": {
        currentVersionName: "1.0.0",
        availableVersionName: storeVersion,
        updateAvailability: storeVersion === "1.0.0" ? 1 : 2,
        immediateUpdateAllowed: true,
      },
      "AppUpdate.performImmediateUpdate": { code: 1 },
      "PushNotifications.checkPermissions": { receive: "prompt" },
      "PushNotifications.requestPermissions": { receive: "granted" },
    };
    const pluginOf = (plugin: string) =>
      new Proxy(
        {},
        {
          get: (_, method: string) => async (first?: unknown, second?: unknown) => {
            if (method === "addListener") {
              const key = `${plugin}.${first}`;
              const listener = second as (detail: unknown) => void;
              listeners.set(key, new Set(listeners.get(key)).add(listener));
              return { remove: async () => void listeners.get(key)?.delete(listener) };
            }
            calls.push(`${plugin}.${method}`);
            if (method === "setResizeMode")
              Object.assign(window.phone, { keyboardMode: (first as { mode: string }).mode });
            if (method === "register") setTimeout(() => emit(plugin, "registration", { value: token }));
            return responses[`${plugin}.${method}`];
          },
        },
      );
    const names = ["App", "AppUpdate", "Haptics", "Keyboard", "PushNotifications", "SplashScreen", "StatusBar"];
    Object.assign(window, {
      phone: { emit, calls },
      Capacitor: {
        isNativePlatform: () => true,
        getPlatform: () => "android",
        Plugins: Object.fromEntries(names.map((name) => [name, pluginOf(name)])),
      },
    });
  }, storeVersion);
}

/** Returns the notifications that the platform would have sent to phones, newest first. */
export async function sentNotifications(
  outbox: string,
): Promise<readonly { readonly token: string; readonly title: string; readonly data: object }[]> {
  return (await fetch(`${outbox}/push`)).json();
}

export const pressBackButton = (page: Page) => page.evaluate(() => window.phone.emit("App", "backButton"));

/**
 * Opens an on-screen keyboard that takes half of the screen, as an iPhone does: it shrinks either the whole web view or
 * only the page's body. Returns the height that stays visible.
 */
export async function openKeyboard(page: Page): Promise<number> {
  const { width = 0, height = 0 } = page.viewportSize() ?? {};
  const visible = height / 2;
  const mode = await page.evaluate(() => window.phone.keyboardMode);
  if (mode === "native") await page.setViewportSize({ width, height: visible });
  if (mode === "body")
    await page.locator("body").evaluate((body, px) => body.style.setProperty("height", px), `${visible}px`);
  return visible;
}
