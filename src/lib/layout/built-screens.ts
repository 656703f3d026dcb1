/** Screens, panels and dialogs that other parts of the UI link to. */
export type Screen =
  | "computer"
  | "today"
  | "responsibilities"
  | "routines"
  | "connected-apps"
  | "deployments"
  | "marketplace"
  | "app-settings"
  | "bot-settings"
  | "welcome"
  | "first-run"
  | "tour"
  | "dictation"
  | "shortcuts"
  | "group-chats";

/**
 * The screens that exist so far. Controls that lead to other screens are hidden, so that no button is dead. Add a
 * screen when it is built, and delete this file once all are.
 */
const BUILT: ReadonlySet<Screen> = new Set<Screen>([
  "bot-settings",
  "app-settings",
  "computer",
  "shortcuts",
  "dictation",
  "today",
  "responsibilities",
  "routines",
  "connected-apps",
  "group-chats",
  "deployments",
  "marketplace",
  "welcome",
  "first-run",
  "tour",
]);

export function isBuilt(screen: Screen): boolean {
  return BUILT.has(screen);
}
