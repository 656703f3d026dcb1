import { desktopBridge } from "@/lib/bridge/bridge";

export function isMacPlatform(): boolean {
  const platform = desktopBridge()?.platform;
  return platform ? platform === "darwin" : navigator.userAgent.includes("Mac");
}
