import type { AppInfo } from "@shared/bridge";

const SYSTEMS: Readonly<Record<string, string>> = { darwin: "macOS", linux: "Linux", win32: "Windows" };

const DICTATION: Readonly<Record<string, object>> = {
  darwin: { available: true, engine: "apple-speech", onDevice: true },
  win32: { available: true, engine: "windows-speech", onDevice: false },
};

/** Builds the capability report for the page. The title bar is always native, because the window is a browser's. */
export function capabilities(
  { version, packaged }: Pick<AppInfo, "version" | "packaged">,
  platform: string = process.platform,
): object {
  const label = SYSTEMS[platform];
  return {
    host: {
      platform: label ? platform : "other",
      label: label ?? "Zoravar",
      session: "zoravar",
      packaged,
      version,
    },
    windowChrome: "native",
    screenPreview: { available: false, interaction: "none", reasonCode: "cloud-computer" },
    dictation: DICTATION[platform] ?? {
      available: false,
      engine: "none",
      onDevice: false,
      reasonCode: "unsupported-platform",
    },
    localComputer: {
      available: false,
      support: "unsupported",
      enabled: false,
      status: "unavailable",
      reasonCode: "cloud-computer",
    },
  };
}
