import { type CSSProperties, createContext, useContext } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { capabilitiesFromPlatform, type ZoravarCapabilities } from "./capabilities";

export interface CapabilitiesState {
  readonly capabilities: ZoravarCapabilities;
  /** False while the window has not reported yet, and the platform alone is known. */
  readonly ready: boolean;
}

/** Filled by the frame's `CapabilitiesProvider`. */
export const CapabilitiesContext = createContext<CapabilitiesState | undefined>(undefined);

export function useCapabilities(): CapabilitiesState {
  return useContext(CapabilitiesContext) ?? knownAtStart();
}

/** Without a desktop window there is nothing to wait for. */
export function knownAtStart(): CapabilitiesState {
  return { capabilities: capabilitiesFromPlatform(), ready: desktopBridge() === undefined };
}

/** How a header makes room for the window buttons that lie in the page, and lets the window be moved by it. */
export interface WindowChrome {
  readonly windowsCaption: boolean;
  readonly dragStyle?: CSSProperties;
  /** For what is pressed inside such a header. */
  readonly noDragStyle?: CSSProperties;
  /** The same, out of the window buttons' way. */
  readonly controlsShiftStyle?: CSSProperties;
  /** For the top of panels as high as the window. */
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
