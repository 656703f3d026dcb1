import { z } from "zod";
import { desktopBridge } from "@/lib/bridge/bridge";

/** What the desktop window around the page can do. `reasonCode` tells why something is not available. */
export interface ZoravarCapabilities {
  readonly host: {
    readonly platform: "darwin" | "linux" | "win32" | "other";
    readonly label: string;
    readonly session: string;
    readonly packaged: boolean;
    readonly version?: string;
  };
  /** Whose buttons the window has: its own title bar's, or some laid into the page. */
  readonly windowChrome: "mac-inset" | "win-caption" | "native";
  readonly screenPreview: Offer & { readonly interaction: string };
  readonly dictation: Offer & {
    readonly engine: "apple-speech" | "windows-speech" | "none";
    readonly onDevice: boolean;
  };
  readonly localComputer: Offer & {
    readonly support: string;
    readonly enabled: boolean;
    readonly status: string;
    readonly message?: string;
  };
}

interface Offer {
  readonly available: boolean;
  readonly reasonCode?: string;
}

/** A plain browser offers nothing that needs a desktop window. */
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

const offer = { available: z.boolean(), reasonCode: z.string().optional() };

/** A part that an older or newer window words differently counts as not offered. */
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
  screenPreview: z.object({ ...offer, interaction: z.string() }).catch(DEFAULT_CAPABILITIES.screenPreview),
  dictation: z
    .object({ ...offer, engine: z.enum(["apple-speech", "windows-speech", "none"]), onDevice: z.boolean() })
    .catch(DEFAULT_CAPABILITIES.dictation),
  localComputer: z
    .object({
      ...offer,
      support: z.string(),
      enabled: z.boolean(),
      status: z.string(),
      message: z.string().optional(),
    })
    .catch(DEFAULT_CAPABILITIES.localComputer),
});

export function readCapabilities(report: unknown): ZoravarCapabilities {
  return capabilities.safeParse(report).data ?? DEFAULT_CAPABILITIES;
}

/** What the platform alone tells, until the window has reported. */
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
