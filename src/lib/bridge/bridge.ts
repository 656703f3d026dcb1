import type { DesktopBridge } from "@shared/bridge";

interface PhoneRuntime {
  readonly isNativePlatform?: () => boolean;
  readonly getPlatform?: () => string;
  readonly Plugins?: {
    readonly Browser?: { open: (options: { url: string; presentationStyle?: string }) => Promise<void> };
    readonly Haptics?: {
      impact: (options: { style: string }) => Promise<void>;
      notification: (options: { type: string }) => Promise<void>;
    };
    readonly OrvaneLiveCall?: {
      start: (notice: { title: string; text: string }) => Promise<void>;
      stop: () => Promise<void>;
    };
  };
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

/** The iOS app must not offer purchases or open new windows. */
export function isNativeIos(): boolean {
  return nativePhonePlatform() === "ios";
}
