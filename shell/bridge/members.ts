import type { DesktopBridge } from "@shared/bridge";
import type { BridgePlan, Way } from "../host/bridge-plan";

/** Restricts a bridge plan to the members that `Bridge` declares. */
type PlanOf<Bridge> = {
  readonly [Name in keyof Bridge]?: NonNullable<Bridge[Name]> extends (...parameters: never[]) => unknown
    ? Way
    : Way | PlanOf<NonNullable<Bridge[Name]>>;
};

const ask = (channel: string): Way => ({ way: "ask", channel });
const tell = (channel: string): Way => ({ way: "tell", channel });
const hear = (channel: string, waited?: string): Way => ({ way: "hear", channel, ...(waited && { waited }) });
const always = (answer?: unknown): Way => ({ way: "always", answer });
const value = (fixed: unknown): Way => ({ way: "value", value: fixed });
const never: Way = { way: "never" };

const WAKE_STATE = { keepAwake: false, hold: false, reason: "off", at: null, onBattery: false };

/**
 * Describes this window's bridge object. A service adds its namespace here; the page hides the features whose namespace
 * is missing.
 */
export function bridgeMembers(origin: string): BridgePlan {
  const members = {
    platform: value(process.platform),
    getCapabilities: ask("zoravar:capabilities"),
    onCapabilitiesChanged: hear("zoravar:capabilities-changed"),
    applySkin: ask("zoravar:skin"),
    openExternal: ask("zoravar:open-external"),
    focusWindow: ask("app:focus-window"),
    setUnreadCount: tell("zoravar:unread-count"),
    onDeepLink: hear("deeplink:open", "deeplink:pending"),
    onPackageInstall: hear("package:install", "package:pending"),
    onOpenAppSettings: hear("app:open-settings"),
    onQuickSwitcher: hear("quick-switcher:open"),
    getPathForFile: { way: "path" },
    saveFile: ask("zoravar:save-file"),
    showInFolder: ask("zoravar:show-in-folder"),
    pickFolder: ask("zoravar:pick-folder"),
    exportDiagnostics: ask("zoravar:export-diagnostics"),
    permStatus: ask("perm:status"),
    permRequestMic: ask("perm:request-mic"),
    permOpenSettings: ask("perm:open-settings"),
    setCredential: ask("credential:set"),
    orvane: {
      getSecret: ask("orvane:secret-get"),
      setSecret: ask("orvane:secret-set"),
      deleteSecret: ask("orvane:secret-delete"),
      appInfo: ask("orvane:app-info"),
      previewAuth: ask("orvane:preview-auth"),
    },
    disk: { usage: ask("zoravar:disk-usage"), openStorageSettings: ask("zoravar:open-storage-settings") },
    windowControls: {
      minimize: ask("window:minimize"),
      toggleMaximize: ask("window:toggle-maximize"),
      close: ask("window:close"),
      state: ask("window:state"),
      onMaximizedChanged: hear("window:maximized-changed"),
    },
    ide: { open: ask("ide:open") },

    // Unsupported features: these fixed results tell the page that there is nothing to offer.
    beginScreenPreviewIntent: { way: "at-once", answer: false },
    screenFrame: always(null),
    openInstallTerminal: always(false),
    workspaces: { state: always({ local: true, name: "Orvane" }), menu: always() },
    remoteClient: { active: value(false), state: always({ active: false }), pair: never, disconnect: never },
    environments: {
      state: always({ localOrigin: origin, remote: false, activeId: "local", environments: [] }),
      switch: always(),
      addFromLink: always({ ok: false, error: "not-supported" }),
      forget: always(),
      onOpenSettings: hear("workspaces:open-settings"),
    },
    companion: {
      state: always(null),
      start: never,
      stop: never,
      refreshTailscale: never,
      keepAwake: never,
      pairing: never,
      cloudZoravar: never,
      revoke: never,
    },
    companionAccount: { state: always(null), requestCode: never, verifyCode: never, retry: never, signOut: never },
    routines: { wakeState: always(WAKE_STATE), keepAwake: always(WAKE_STATE) },
    localControl: { status: always({ status: "unsupported" }), enable: never, disable: never, retry: never },
    androidDevice: { status: always({ devices: [] }), frame: never, input: never },
    zoravarViewer: {
      open: always(false),
      close: always(),
      currentState: always({ open: false }),
      onState: hear("zoravar-viewer:state"),
    },
    zoravarWorkspace: {
      open: always({ ok: false }),
      layout: always(),
      setInteractive: always(),
      close: always(),
      onState: hear("zoravar-workspace:state"),
    },
    computerSharing: { state: always({ shared: false }), chooseFolder: always(null), save: always(), revoke: always() },
  } as const satisfies PlanOf<DesktopBridge>;
  return members;
}
