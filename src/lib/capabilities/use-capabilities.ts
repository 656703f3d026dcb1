import { type CSSProperties, createContext, useContext } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { capabilitiesFromPlatform, type ZoravarCapabilities } from "./capabilities";

export interface CapabilitiesState {
  readonly capabilities: ZoravarCapabilities;
  /** False until the shell has reported; `capabilities` is an estimate until then. */
  readonly ready: boolean;
}

/** The window's capabilities. The frame's `CapabilitiesProvider` provides them. */
export const CapabilitiesContext = createContext<CapabilitiesState | undefined>(undefined);

export function useCapabilities(): CapabilitiesState {
  return useContext(CapabilitiesContext) ?? initialCapabilitiesState();
}

/** The state before the shell has reported. A plain browser is ready immediately, since no report will come. */
export function initialCapabilitiesState(): CapabilitiesState {
  return { capabilities: capabilitiesFromPlatform(), ready: desktopBridge() === undefined };
}

/** Styles that keep a header clear of overlaid window controls and let it drag the window. */
export interface WindowChrome {
  readonly windowsCaption: boolean;
  readonly dragStyle?: CSSProperties;
  /** Excludes an interactive element from the header's window drag region. */
  readonly noDragStyle?: CSSProperties;
  /** Like `noDragStyle`, and also shifts the elements below the window controls. */
  readonly controlsShiftStyle?: CSSProperties;
  /** A class with the top padding that full-height panels need below overlaid window controls. */
  readonly padClass?: string;
}

const PLAIN_CHROME: WindowChrome = { windowsCaption: false };

const noDragStyle = { appRegion: "no-drag" } as CSSProperties;

const CAPTION_CHROME: WindowChrome = {
  windowsCaption: true,
  dragStyle: { appRegion: "drag" } as CSSProperties,
  noDragStyle,
  controlsShiftStyle: { ...noDragStyle, marginTop: 16, marginBottom: -16 },
  padClass: "pt-7",
};

export function useWindowChrome(): WindowChrome {
  return useCapabilities().capabilities.windowChrome === "win-caption" ? CAPTION_CHROME : PLAIN_CHROME;
}
