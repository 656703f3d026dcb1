import { desktopBridge } from "@/lib/bridge/bridge";
import type { EngineInstall, EngineInstance } from "@/lib/records/engine-instance";

type HostPlatform = "darwin" | "win32" | "linux";

const HOST_PLATFORMS: readonly HostPlatform[] = ["darwin", "win32", "linux"];

/** Whether the engine can run. An engine that does not report its sign-in state counts as ready. */
export function isEngineReady(engine: EngineInstance): boolean {
  return !engineUnavailable(engine) && (isCustomAccess(engine) || engine.snapshot.authenticated !== false);
}

export function engineNeedsSignIn(engine: EngineInstance | undefined): boolean {
  return engine?.snapshot.state === "available" && engine.snapshot.authenticated === false;
}

export function engineUnavailable(engine: EngineInstance | undefined): boolean {
  return engine?.snapshot.state !== "available";
}

/** The terminal command that installs the engine on this operating system. */
export function engineSetupCommand(install: EngineInstall | undefined): string | null {
  return install?.command?.[hostPlatform()] ?? null;
}

function hostPlatform(): HostPlatform {
  const known = HOST_PLATFORMS.find((platform) => platform === desktopBridge()?.platform);
  if (known) return known;
  const browser = globalThis.navigator?.userAgent ?? "";
  if (browser.includes("Mac")) return "darwin";
  return browser.includes("Win") ? "win32" : "linux";
}

/** Whether the engine runs models that the user hosts. */
export function isCustomAccess(engine: EngineInstance): boolean {
  return engine.access === "custom";
}
