import { z } from "zod";
import { desktopBridge } from "@/lib/bridge/bridge";

/** What the desktop shell supports. `reasonCode` explains why a feature is unavailable. */
export interface ZoravarCapabilities {
  readonly host: {
    readonly platform: "darwin" | "linux" | "win32" | "other";
    readonly label: string;
    readonly session: string;
    readonly packaged: boolean;
    readonly version?: string;
  };
  /** Where the window controls are: in a native title bar, or overlaid on the page. */
  readonly windowChrome: "mac-inset" | "win-caption" | "native";
  readonly screenPreview: Availability & { readonly interaction: string };
  readonly dictation: Availability & {
    readonly engine: "apple-speech" | "windows-speech" | "none";
    readonly onDevice: boolean;
  };
  readonly localComputer: Availability & {
    readonly support: string;
    readonly enabled: boolean;
    readonly status: string;
    readonly message?: string;
    /** Where the desktop control driver was found; "bundled" if it is part of the app. */
    readonly driverSource?: string;
    readonly driverPath?: string;
    readonly driverVersion?: string;
  };
}

interface Availability {
  readonly available: boolean;
  readonly reasonCode?: string;
}

/** The capabilities of a plain browser: no desktop features. */
export const DEFAULT_CAPABILITIES: ZoravarCapabilities = {
  host: { platform: "other", label: "Browser", session: "unknown", packaged: false },
  windowChrome: "native",
  screenPreview: { available: false, interaction: "none", reasonCode: "zoravar-app-required" },
  dictation: { available: false, engine: "none", onDevice: false, reasonCode: "zoravar-app-required" },
  localComputer: {
    available: false,
    support: "unsupported",
    enabled: false,
    status: "unavailable",
    reasonCode: "zoravar-app-required",
  },
};

const availability = { available: z.boolean(), reasonCode: z.string().optional() };

/**
 * Validates the shell's report. Shells of other versions may report other shapes; an invalid field counts as
 * unavailable.
 */
const capabilities: z.ZodType<ZoravarCapabilities> = z.object({
  host: z
    .object({
      platform: z.enum(["darwin", "linux", "win32", "other"]),
      label: z.string(),
      session: z.string(),
      packaged: z.boolean(),
      version: z.string().optional(),
    })
    .catch(DEFAULT_CAPABILITIES.host),
  windowChrome: z.enum(["mac-inset", "win-caption", "native"]).catch("native"),
  screenPreview: z.object({ ...availability, interaction: z.string() }).catch(DEFAULT_CAPABILITIES.screenPreview),
  dictation: z
    .object({ ...availability, engine: z.enum(["apple-speech", "windows-speech", "none"]), onDevice: z.boolean() })
    .catch(DEFAULT_CAPABILITIES.dictation),
  localComputer: z
    .object({
      ...availability,
      support: z.string(),
      enabled: z.boolean(),
      status: z.string(),
      message: z.string().optional(),
      driverSource: z.string().optional(),
      driverPath: z.string().optional(),
      driverVersion: z.string().optional(),
    })
    .catch(DEFAULT_CAPABILITIES.localComputer),
});

export function readCapabilities(report: unknown): ZoravarCapabilities {
  return capabilities.safeParse(report).data ?? DEFAULT_CAPABILITIES;
}

/** Estimates the capabilities from the operating system alone. Used until the shell has reported them. */
export function capabilitiesFromPlatform(): ZoravarCapabilities {
  const platform = desktopBridge()?.platform;
  if (!platform) return DEFAULT_CAPABILITIES;
  const { host, dictation } = DEFAULT_CAPABILITIES;
  switch (platform) {
    case "darwin":
      return {
        ...DEFAULT_CAPABILITIES,
        host: { ...host, platform, label: "macOS" },
        windowChrome: "mac-inset",
        dictation: { available: true, engine: "apple-speech", onDevice: true },
      };
    case "win32":
      return {
        ...DEFAULT_CAPABILITIES,
        host: { ...host, platform, label: "Windows" },
        windowChrome: "win-caption",
        dictation: { available: true, engine: "windows-speech", onDevice: false },
      };
    default:
      return {
        ...DEFAULT_CAPABILITIES,
        host: platform === "linux" ? { ...host, platform, label: "Linux" } : { ...host, label: "Zoravar" },
        dictation: { ...dictation, reasonCode: "unsupported-platform" },
      };
  }
}
