import type { DesktopBridge } from "@shared/bridge";
import type { BridgePlan, MemberSpec } from "../host/bridge-plan";
import { type PageSwitches, REMOTE_SAFE } from "./page-switches";

/** Restricts a bridge plan to the members that `Bridge` declares. */
type PlanOf<Bridge> = {
  readonly [Name in keyof Bridge]?: NonNullable<Bridge[Name]> extends (...parameters: never[]) => unknown
    ? MemberSpec
    : MemberSpec | PlanOf<NonNullable<Bridge[Name]>>;
};

const invoke = (channel: string): MemberSpec => ({ kind: "invoke", channel });
const send = (channel: string): MemberSpec => ({ kind: "send", channel });
const subscribe = (channel: string, pendingChannel?: string): MemberSpec => ({
  kind: "subscribe",
  channel,
  ...(pendingChannel && { pendingChannel }),
});
const resolvesTo = (result?: unknown): MemberSpec => ({ kind: "resolve", result });
const fixedValue = (fixed: unknown): MemberSpec => ({ kind: "value", value: fixed });
const unsupported: MemberSpec = { kind: "reject" };

const CODE_MEMBERS = {
  show: invoke("code:show"),
  hide: invoke("code:hide"),
  isVisible: invoke("code:visible"),
  onShown: subscribe("code:shown"),
  onHidden: subscribe("code:hidden"),
  onWaiting: subscribe("code:waiting", "code:count-waiting"),
  onNews: subscribe("code:news"),
  openLink: send("code:open-link"),
  reportAuth: send("code:auth"),
  reportModes: send("code:modes"),
  beforeSignOut: invoke("code:before-signout"),
  openChat: invoke("code:open-chat"),
  serveSession: { kind: "serve", channel: "code:session-request", replyChannel: "code:session-reply" },
} as const satisfies Required<PlanOf<NonNullable<DesktopBridge["code"]>>>;

const LOCAL_COMPUTER_MEMBERS = {
  status: invoke("local-computer:status"),
  onState: subscribe("local-computer:state"),
  pair: invoke("local-computer:pair"),
  unpair: invoke("local-computer:unpair"),
  pickFolder: invoke("local-computer:pick-folder"),
  allowFolder: invoke("local-computer:allow-folder"),
  forgetFolder: invoke("local-computer:forget-folder"),
  checkFolder: invoke("local-computer:check-folder"),
  listFiles: invoke("local-computer:list-files"),
  halt: invoke("local-computer:halt"),
  resume: invoke("local-computer:resume"),
  beginRun: invoke("local-computer:begin-run"),
  threadGone: invoke("local-computer:thread-gone"),
  setThreadFolders: invoke("local-computer:set-thread-folders"),
  reconnect: invoke("local-computer:reconnect"),
  announce: invoke("local-computer:announce"),
  setDefaults: invoke("local-computer:set-defaults"),
  setZoravarControl: invoke("local-computer:set-desktop-control"),
  setKeepAwake: invoke("local-computer:set-keep-awake"),
  setFastKey: invoke("local-computer:set-fast-key"),
  setFastEnabled: invoke("local-computer:set-fast-enabled"),
  testFast: invoke("local-computer:test-fast"),
  fastSelfTest: invoke("local-computer:fast-selftest"),
  showChromeExtension: invoke("local-computer:show-chrome-extension"),
  signInOpen: invoke("local-computer:sign-in-open"),
  signInClear: invoke("local-computer:sign-in-clear"),
  signInRefresh: invoke("local-computer:sign-in-refresh"),
  onPermissionRequest: subscribe("local-computer:permission-request"),
  askPermission: invoke("local-computer:ask-permission"),
  onDeliver: subscribe("local-computer:deliver"),
  delivered: invoke("local-computer:delivered"),
} as const satisfies Required<PlanOf<NonNullable<DesktopBridge["localComputer"]>>>;

/** The members for a desktop that an organisation manages. This shell has no handlers for their channels. */
const COMPANY_MEMBERS = {
  organization: {
    settingsOpened: invoke("organization:settings-opened"),
    state: invoke("organization:state"),
    begin: invoke("organization:begin"),
    cancelEnrollment: invoke("organization:cancel"),
    refresh: invoke("organization:refresh"),
    disconnect: invoke("organization:disconnect"),
    onState: subscribe("organization:state-changed"),
  },
  companyBackups: {
    state: invoke("company-backups:state"),
    list: invoke("company-backups:list"),
    create: invoke("company-backups:create"),
    configureSchedule: invoke("company-backups:configure-schedule"),
    prepareRestore: invoke("company-backups:preview"),
    restore: invoke("company-backups:restore"),
    delete: invoke("company-backups:delete"),
    cancel: invoke("company-backups:cancel"),
    onState: subscribe("company-backups:state-changed"),
  },
} as const satisfies PlanOf<DesktopBridge>;

const WAKE_STATE = { keepAwake: false, hold: false, reason: "off", at: null, onBattery: false };

/**
 * Describes this window's bridge object. A service adds its namespace here; the page hides the features whose namespace
 * is missing.
 */
export function bridgeMembers(origin: string, switches: PageSwitches): BridgePlan {
  const { hasCode, localOrigin = origin, isCompanyDesktop, isRemoteClient = false } = switches;
  const members = {
    platform: fixedValue(process.platform),
    getCapabilities: invoke("zoravar:capabilities"),
    onCapabilitiesChanged: subscribe("zoravar:capabilities-changed"),
    applySkin: invoke("zoravar:skin"),
    openExternal: invoke("zoravar:open-external"),
    focusWindow: invoke("app:focus-window"),
    setUnreadCount: send("zoravar:unread-count"),
    onDeepLink: subscribe("deeplink:open", "deeplink:pending"),
    onPackageInstall: subscribe("package:install", "package:pending"),
    onOpenAppSettings: subscribe("app:open-settings", "app:pending-settings"),
    onQuickSwitcher: subscribe("quick-switcher:open"),
    getPathForFile: { kind: "path" },
    saveFile: invoke("zoravar:save-file"),
    onFileSaved: subscribe("file:saved"),
    showInFolder: invoke("zoravar:show-in-folder"),
    pickFolder: invoke("zoravar:pick-folder"),
    exportDiagnostics: invoke("zoravar:export-diagnostics"),
    permStatus: invoke("perm:status"),
    permRequestMic: invoke("perm:request-mic"),
    permOpenSettings: invoke("perm:open-settings"),
    setCredential: invoke("credential:set"),
    speechStart: invoke("speech:start"),
    speechStop: invoke("speech:stop"),
    speechFinish: invoke("speech:finish"),
    onSpeechTranscript: subscribe("speech:transcript"),
    onSpeechEnd: subscribe("speech:end"),
    orvane: {
      getSecret: invoke("orvane:secret-get"),
      setSecret: invoke("orvane:secret-set"),
      deleteSecret: invoke("orvane:secret-delete"),
      appInfo: invoke("orvane:app-info"),
      previewAuth: invoke("orvane:preview-auth"),
    },
    disk: { usage: invoke("zoravar:disk-usage"), openStorageSettings: invoke("zoravar:open-storage-settings") },
    windowControls: {
      minimize: invoke("window:minimize"),
      toggleMaximize: invoke("window:toggle-maximize"),
      close: invoke("window:close"),
      state: invoke("window:state"),
      onMaximizedChanged: subscribe("window:maximized-changed"),
    },
    updater: {
      check: invoke("update:check"),
      download: invoke("update:download"),
      install: invoke("update:install"),
      onState: subscribe("update:state", "update:get-state"),
    },
    localComputer: LOCAL_COMPUTER_MEMBERS,
    ...(hasCode && { code: CODE_MEMBERS }),
    ...(isCompanyDesktop && COMPANY_MEMBERS),
    ide: { open: invoke("ide:open") },
    design: {
      recent: invoke("design:recent"),
      choose: invoke("design:choose"),
      reopen: invoke("design:reopen"),
      open: invoke("design:open"),
      reveal: invoke("design:reveal"),
      writeArtboard: invoke("design:write-artboard"),
      deleteArtboard: invoke("design:delete-artboard"),
      writeManifest: invoke("design:write-manifest"),
      writeTokens: invoke("design:write-tokens"),
      watch: invoke("design:watch"),
      unwatch: invoke("design:unwatch"),
      onChanged: subscribe("design:changed"),
      pickImage: invoke("design:pick-image"),
      saveImage: invoke("design:save-image"),
      readAsset: invoke("design:read-asset"),
      readImage: invoke("design:read-image"),
      uploadImage: invoke("design:upload-image"),
      inspirationAvailable: invoke("design:inspiration-available"),
      inspirationSearch: invoke("design:inspiration-search"),
      inspirationImage: invoke("design:inspiration-image"),
      importWebsite: invoke("design:import-website"),
      cancelImport: invoke("design:cancel-import"),
      exportDesign: invoke("design:export"),
      exportVideo: invoke("design:export-video"),
      cancelVideo: invoke("design:cancel-video"),
      onVideoProgress: subscribe("design:video-progress"),
      boardSnapshot: invoke("design:board-snapshot"),
      boardSnapshotsCached: invoke("design:board-snapshots-cached"),
      versions: invoke("design:versions"),
      saveVersion: invoke("design:save-version"),
      readVersion: invoke("design:read-version"),
      toolsConnection: invoke("design:tools-connection"),
      resetToolsKey: invoke("design:tools-reset-key"),
      agents: invoke("design:agents"),
      prompt: invoke("design:prompt"),
      stop: invoke("design:stop"),
      respond: invoke("design:permission"),
      onAgent: subscribe("design:agent"),
      lastTurn: invoke("design:last-turn"),
      turnSeen: invoke("design:turn-seen"),
      history: invoke("design:history"),
      project: invoke("design:project"),
      ...(hasCode && {
        selectProject: invoke("design:select-project"),
        openInCode: invoke("design:open-in-code"),
        codeScheme: invoke("design:code-scheme"),
      }),
    },

    // Unsupported features: these fixed results tell the page that there is nothing to offer.
    beginScreenPreviewIntent: { kind: "return", result: false },
    screenFrame: resolvesTo(null),
    openInstallTerminal: resolvesTo(false),
    workspaces: { state: resolvesTo({ local: true, name: "Orvane" }), menu: resolvesTo() },
    remoteClient: {
      active: fixedValue(isRemoteClient),
      state: resolvesTo({ active: false }),
      pair: unsupported,
      disconnect: unsupported,
    },
    environments: {
      state: resolvesTo({ localOrigin: origin, remote: false, activeId: "local", environments: [] }),
      switch: resolvesTo(),
      addFromLink: resolvesTo({ ok: false, error: "not-supported" }),
      forget: resolvesTo(),
      onOpenSettings: subscribe("workspaces:open-settings"),
    },
    companion: {
      state: resolvesTo(null),
      start: unsupported,
      stop: unsupported,
      refreshTailscale: unsupported,
      keepAwake: unsupported,
      pairing: unsupported,
      cloudZoravar: unsupported,
      revoke: unsupported,
    },
    companionAccount: {
      state: resolvesTo(null),
      requestCode: unsupported,
      verifyCode: unsupported,
      retry: unsupported,
      signOut: unsupported,
    },
    routines: { wakeState: resolvesTo(WAKE_STATE), keepAwake: resolvesTo(WAKE_STATE) },
    localControl: {
      status: resolvesTo({ status: "unsupported" }),
      enable: unsupported,
      disable: unsupported,
      retry: unsupported,
    },
    androidDevice: { status: resolvesTo({ devices: [] }), frame: unsupported, input: unsupported },
    zoravarViewer: {
      open: resolvesTo(false),
      close: resolvesTo(),
      currentState: resolvesTo({ open: false }),
      onState: subscribe("zoravar-viewer:state"),
    },
    zoravarWorkspace: {
      open: resolvesTo({ ok: false }),
      layout: resolvesTo(),
      setInteractive: resolvesTo(),
      close: resolvesTo(),
      onState: subscribe("zoravar-workspace:state"),
    },
    computerSharing: {
      state: resolvesTo({ shared: false }),
      chooseFolder: resolvesTo(null),
      save: resolvesTo(),
      revoke: resolvesTo(),
    },
  } as const satisfies PlanOf<DesktopBridge>;
  if (origin === localOrigin) return members;
  return Object.fromEntries(REMOTE_SAFE.map((name) => [name, members[name]]));
}
