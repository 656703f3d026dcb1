import { desktopBridge } from "@/lib/bridge/bridge";

/** Whether keys are named as on a Mac. */
export function isMacPlatform(): boolean {
  const platform = desktopBridge()?.platform;
  return platform ? platform === "darwin" : navigator.userAgent.includes("Mac");
}
