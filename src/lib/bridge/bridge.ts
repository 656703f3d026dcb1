import type { DesktopBridge } from "@shared/bridge";
import type { PhonePlugins } from "@/lib/phone/plugins";

interface PhoneRuntime {
  readonly isNativePlatform?: () => boolean;
  readonly getPlatform?: () => string;
  readonly Plugins?: PhonePlugins;
}

declare global {
  var vyr: DesktopBridge | undefined;
  /** Defined only inside the native phone app. */
  var Capacitor: PhoneRuntime | undefined;
}

/** The desktop bridge, or undefined in a plain browser. Do not cache it: it can be set after this module loads. */
export function desktopBridge(): DesktopBridge | undefined {
  return globalThis.vyr;
}

/** Whether this window shows the workspace of another computer. */
export function isRemoteClient(): boolean {
  return desktopBridge()?.remoteClient?.active === true;
}

/** Whether the page runs inside the phone app. */
export function isNativeShell(): boolean {
  return globalThis.Capacitor?.isNativePlatform?.() === true;
}

export function nativePhonePlatform(): "ios" | "android" | undefined {
  if (!isNativeShell()) return undefined;
  const platform = globalThis.Capacitor?.getPlatform?.();
  return platform === "ios" || platform === "android" ? platform : undefined;
}

/** A plugin of the phone app. Undefined outside the app, and if the app lacks the plugin. */
export function phonePlugin<Name extends keyof PhonePlugins>(name: Name): PhonePlugins[Name] | undefined {
  return isNativeShell() ? globalThis.Capacitor?.Plugins?.[name] : undefined;
}

/** Whether the page runs in the iOS app, which must not offer purchases or open new windows. */
export function isNativeIos(): boolean {
  return nativePhonePlatform() === "ios";
}
