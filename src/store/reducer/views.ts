import type { ActiveView, AppState } from "../app-state";
import type { Changes } from "./changes";

/** Closes the panels and dialogs that can overlay a view. */
const PANELS_CLOSED = {
  settingsOpen: false,
  computerOpen: false,
  inspectorOpen: false,
  appSettingsOpen: false,
  pluginsOpen: false,
} satisfies Partial<AppState>;

export const viewChanges = {
  showChat: (state) => (state.activeView === "chat" ? state : { ...state, activeView: "chat" }),
  // The dialog for connected apps stays open, because closing it would lose a half-typed form.
  closePanels: (state) => ({ ...state, ...PANELS_CLOSED, pluginsOpen: state.pluginsOpen }),
  coverChat: (state, { on }) => ({ ...state, isChatCovered: on }),
  showRoutines: (state, { section, view, botId, routineId }) => ({
    ...showPage(state, "routines"),
    routinesFocus: { section, view, botId, routineId, nonce: state.routinesFocus.nonce + 1 },
  }),
  openCloudRoom: (state, { target }) => ({
    ...state,
    activeView: "room",
    cloudRoom: target,
    settingsOpen: false,
    computerOpen: false,
    inspectorOpen: false,
  }),
  showTeamMap: (state) => showPage(state, "team-map"),
  showDeployments: (state) => showPage(state, "deployments"),
  showToday: (state) => showPage(state, "today"),
  showResponsibilities: (state) => showPage(state, "responsibilities"),
  showMarketplace: (state) => showPage(state, "marketplace"),

  toggleSettings(state, { botId, open, section }) {
    if (botId && !state.bots.some(({ id, hidden }) => id === botId && !hidden)) return state;
    const selectedId = botId ?? state.selectedId;
    const settingsOpen = open ?? (botId ? true : !state.settingsOpen);
    return {
      ...state,
      selectedId,
      settingsOpen,
      botSettingsSection: section ?? (selectedId === state.selectedId ? state.botSettingsSection : "overview"),
      botSettingsExpandAccordion: settingsOpen && section !== undefined,
      appSettingsOpen: state.appSettingsOpen && !settingsOpen,
    };
  },

  togglePlugins(state, { open = !state.pluginsOpen, surface = state.pluginsSurface }) {
    const closed = { settingsOpen: false, appSettingsOpen: false, newBotOpen: false, shortcutsOpen: false };
    return { ...state, ...(open && closed), pluginsOpen: open, pluginsSurface: surface };
  },

  toggleNewBot(state, { open = !state.newBotOpen }) {
    const closed = { settingsOpen: false, appSettingsOpen: false, pluginsOpen: false, shortcutsOpen: false };
    return { ...state, ...(open && closed), newBotOpen: open };
  },

  toggleComputer(state, { open }) {
    // If the bot settings cover the open panel, toggling brings it to the front instead of closing it.
    const isCovered = state.computerOpen && state.settingsOpen;
    const computerOpen = open ?? (isCovered || !state.computerOpen);
    const closed = { settingsOpen: false, inspectorOpen: false, appSettingsOpen: false };
    return { ...state, ...(computerOpen && closed), computerOpen };
  },

  toggleInspector(state, { open = !state.inspectorOpen }) {
    const closed = { settingsOpen: false, computerOpen: false, appSettingsOpen: false };
    return { ...state, ...(open && closed), inspectorOpen: open };
  },

  toggleAppSettings: (state, { open = !state.appSettingsOpen, section = state.appSettingsSection }) => ({
    ...state,
    ...(open && PANELS_CLOSED),
    appSettingsOpen: open,
    appSettingsSection: section,
  }),

  toggleShortcuts: (state, { open = !state.shortcutsOpen }) => ({ ...state, shortcutsOpen: open }),

  toggleTour: (state, { open = !state.tourOpen }) => ({
    ...state,
    tourOpen: open,
    appSettingsOpen: state.appSettingsOpen && !open,
  }),

  toggleWelcome: (state, { open = !state.welcomeOpen }) => ({
    ...state,
    welcomeOpen: open,
    appSettingsOpen: state.appSettingsOpen && !open,
    shortcutsOpen: state.shortcutsOpen && !open,
  }),
} satisfies Changes;

function showPage(state: AppState, activeView: ActiveView): AppState {
  return { ...state, ...PANELS_CLOSED, activeView };
}
