/** The store's flags for the app's large overlays. */
export interface OverlayFlags {
  readonly newBotOpen: boolean;
  readonly shortcutsOpen: boolean;
  readonly pluginsOpen: boolean;
  readonly appSettingsOpen: boolean;
  readonly settingsOpen: boolean;
  readonly computerOpen: boolean;
  readonly inspectorOpen: boolean;
}

export type OverlayName = "newBot" | "shortcuts" | "plugins" | "appSettings" | "botSettings" | "computer" | "inspector";

/** The topmost open overlay, which the phone's back button closes. */
export function openOverlayOf(flags: OverlayFlags): OverlayName | null {
  if (flags.newBotOpen) return "newBot";
  if (flags.shortcutsOpen) return "shortcuts";
  if (flags.pluginsOpen) return "plugins";
  if (flags.appSettingsOpen) return "appSettings";
  if (flags.settingsOpen) return "botSettings";
  if (flags.computerOpen) return "computer";
  if (flags.inspectorOpen) return "inspector";
  return null;
}
