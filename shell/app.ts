import { isAbsolute, join, resolve } from "node:path";
import type { AppInfo } from "@shared/bridge";
import { PICTURES_ORIGIN } from "@shared/design/pictures-origin";
import { ignored } from "@shared/errors/ignored";
import { compileSwift } from "@shared/programs/compile-program";
import { createPageFileHandler } from "@shared/start/page-files";
import { RELEASE } from "@shared/start/release";
import { version } from "../package.json";
import { bridgeMembers } from "./bridge/members";
import { isCodeLink } from "./code/chat-link";
import { type CodeMode, startCodeMode } from "./code/code-mode";
import { CODE_ORIGIN } from "./code/page-files";
import { startDesign } from "./design/start-design";
import { createLocalPictureHandler } from "./design/web-services/local-pictures";
import { receiveDownloads } from "./files/downloads";
import { registerFileHandlers } from "./files/file-handlers";
import { AppWindow } from "./host/app-window";
import type { Browser } from "./host/browser";
import { Dialogs } from "./host/dialogs/dialogs";
import type { SessionBus } from "./host/linux/session-bus";
import type { Menu } from "./host/menu-bar/menu";
import { MenuBar } from "./host/menu-bar/menu-bar";
import { Network } from "./host/network";
import { openSystemDesktop } from "./host/open-system-desktop";
import { loadPageZoom } from "./host/page-zoom";
import { schemeRegistry } from "./host/scheme-registry";
import { downloadsFolder, openWithSystem } from "./host/system";
import type { Instance } from "./instance/instance";
import { claimLinks, mayClaimLinks } from "./links/claim-links";
import { DeepLinks, deepLinkFrom } from "./links/deep-links";
import { linkCommand } from "./links/link-command";
import { registerIdeHandler } from "./links/orvane-ide";
import { registerDiagnosticsHandler } from "./log/diagnostics";
import { RendererLog } from "./log/renderer-log";
import { buildMenu } from "./menu/app-menu";
import { menuActions } from "./menu/menu-actions";
import { SettingsRequests } from "./menu/settings-requests";
import { PreviewSignIn, registerPreviewAuthHandler } from "./previews/preview-sign-in";
import { registerSecretHandlers } from "./secrets/page-secrets";
import { SecretStore } from "./secrets/secret-store";
import { globalShortcuts } from "./shortcuts/global-shortcuts";
import { registerQuickSwitcher } from "./shortcuts/quick-switcher";
import { registerSpeechHandlers } from "./speech/speech-handlers";
import { registerComputerHandlers } from "./system/computer-handlers";
import { FolderPicker } from "./system/folder-picker";
import { createThisPc } from "./this-pc/start-this-pc";
import { createTray } from "./tray/tray";
import { startUpdater } from "./updates/start-updater";
import type { Updater } from "./updates/updater";
import { AppPage } from "./window/app-page";
import { confirmClose } from "./window/confirm-close";
import { crashPage } from "./window/crash-page";
import { withAppFrameAncestor } from "./window/frame-ancestors";
import { enforceMinimumSize } from "./window/minimum-size";
import { PageZoom } from "./window/page-zoom";
import { SingleWindowGuard } from "./window/single-window-guard";
import { registerWindowHandlers, summedBadge } from "./window/window-handlers";
import { WindowLife } from "./window/window-life";
import type { WindowStateStore } from "./window/window-state-store";

export const PRODUCT_NAME = "Orvane Zoravar";

/** A development server's address, such as that of `npm run dev`. Never used by a release. */
const DEVELOPMENT_URL = RELEASE || process.env.ORVANEBOT_USE_DIST ? undefined : process.env.ORVANEBOT_PAGE_URL;

/** The page's origin. By default no server listens there: the shell intercepts its browser's requests. */
export const APP_ORIGIN = DEVELOPMENT_URL ? new URL(DEVELOPMENT_URL).origin : "http://orvanebot.localhost";

interface Start {
  readonly browser: Browser;
  readonly bus: SessionBus | undefined;
  readonly windowState: WindowStateStore;
  readonly instance: Instance;
  /** The positional command-line arguments. */
  readonly parameters: readonly string[];
  /** The platform settings to inject into the page. */
  readonly settings: Promise<object>;
  readonly options: {
    readonly data: string;
    readonly page: string;
    readonly browser: string;
    /** The options that the start script was given. */
    readonly startOptions: readonly string[];
  };
  readonly updater: Updater;
  readonly quit: () => void;
  /** Restarts the app with these command-line arguments. */
  readonly restart: (parameters: readonly string[]) => void;
  /** Adds a step that quitting awaits while the browser still runs. Steps run in reverse order. */
  readonly beforeQuit: (step: () => Promise<unknown>) => void;
}

/** Sets up all shell services and loads the app into the browser's window. */
export async function showApp(start: Start): Promise<void> {
  const shell = await openShell(start);
  const { page, window } = shell;
  const { code, menu } = startCodeAndMenu(start, shell);
  startServices(start, { ...shell, code, menu });
  const network = await serveRequests(start, { ...shell, code });
  const served = servePage(start, network, page);
  followEntryPoints(start, { ...shell, code });

  const checkSize = enforceMinimumSize(window);
  const handleDocumentGone = () => {
    shell.links.handleDocumentGone();
    shell.settingsRequests.handleDocumentGone();
    code?.handleDocumentGone();
  };
  const prepared = window.prepare({
    origin: APP_ORIGIN,
    bridge: "vyr",
    plan: bridgeMembers(APP_ORIGIN, { hasCode: code?.host.isAvailable() === true }),
    events: {
      moved(place) {
        start.windowState.savePlace(place);
        checkSize(place);
        if (place.state !== "minimized") shell.zoom.handleResize(place.bounds.width);
      },
      maximized: (isMaximized) => window.messages.send("window:maximized-changed", isMaximized),
      documentOpened(address) {
        handleDocumentGone();
        page.handleDocumentOpened(address);
      },
      documentLoaded: () => page.handleDocumentLoaded(),
      crashed(reason, exitCode) {
        handleDocumentGone();
        page.handleCrash(reason, exitCode);
      },
      consoleLine: (line) => shell.log.logConsoleLine(line),
      linkOpened: (address) => shell.windowGuard.openLinkOutside(address),
      closed: () => shell.windowLife.handleClose(),
    },
  });
  await Promise.all([served, prepared]);
  await page.load();
  if (process.env.ORVANEBOT_DEVTOOLS) await window.openDeveloperTools();
}

/** Opens the window and creates the objects that several of the shell's services share. */
async function openShell({ browser, bus, windowState, settings, options, quit, restart }: Start) {
  const appDir = resolve(options.page, "../..");
  /** Holds the helper programs that are compiled on first use. */
  const helperFolder = join(options.data, "helpers");
  const window = await AppWindow.attach(browser);
  const log = new RendererLog(join(options.data, "logs"));
  const page = new AppPage(window, APP_ORIGIN, log);
  const desktop = page.firstLoad.then(() =>
    openSystemDesktop({
      bus,
      distFolder: join(appDir, "dist"),
      compileHelper: (program) => compileSwift({ ...program, folder: helperFolder }),
    }),
  );
  const dialogs = new Dialogs(browser, window, () => windowState.background);
  /** Shows a dialog about a failure that no control of the page reports. */
  const reportFailure = async (message: string, detail: string) => {
    await page.firstLoad; // A dialog needs the window's page.
    const notice = { title: PRODUCT_NAME, message, detail, buttons: ["OK"] };
    await dialogs.showMessage(notice).catch(ignored("the window is closing"));
  };
  const confirmWindowClose = () => confirmClose({ window, dialogs, title: PRODUCT_NAME });
  return {
    appDir,
    helperFolder,
    window,
    windowLife: new WindowLife(browser.devtools, { platform: process.platform, quit, restart }),
    log,
    page,
    desktop,
    shortcuts: globalShortcuts(desktop),
    dialogs,
    reportFailure,
    confirmWindowClose,
    /** Quits at the user's request. Asks first if work would be lost. */
    async quitIfAllowed() {
      if (await confirmWindowClose()) quit();
    },
    async closeWindow() {
      if (window.hidesOnClose || (await confirmWindowClose())) await window.close();
    },
    windowGuard: new SingleWindowGuard(browser, {
      home: APP_ORIGIN,
      dialogs: dialogs.origin,
      openOutside: (address) => openWithSystem(address, options.browser),
      showWindow: () => void window.bringForward().catch(ignored("the window is closing")),
      reportFailure,
    }),
    secrets: new SecretStore(options.data, () =>
      reportFailure(
        "Your stored sign-ins and keys are lost",
        "The key that encrypts them is gone, for example because this computer's keyring was reset. Sign in and enter your keys again.",
      ),
    ),
    folders: new FolderPicker(dialogs),
    setBadge: summedBadge(window, bus),
    links: new DeepLinks(window.messages, reportFailure),
    settingsRequests: new SettingsRequests(window.messages),
    previews: new PreviewSignIn(),
    pictures: createLocalPictureHandler(settings),
    zoom: new PageZoom(windowState.defaultZoom),
  };
}

type Shell = Awaited<ReturnType<typeof openShell>>;
type ShellWithCode = Shell & { readonly code: CodeMode | undefined };

/**
 * Starts code mode and creates the menu bar. They need each other: code mode replaces the View menu and handles the
 * shortcuts of the other menus, and menu items can leave code mode.
 */
function startCodeAndMenu({ browser, windowState, settings, options }: Start, shell: Shell) {
  const { window, appDir, secrets, folders, setBadge, windowGuard, reportFailure, zoom, settingsRequests } = shell;
  let code: CodeMode | undefined;
  const actions = menuActions({
    window,
    reportFailure,
    zoom,
    settings,
    distFolder: join(appDir, "dist"),
    openOutside: (address) => windowGuard.openOutside(address),
    leaveCode: () => code?.leaveCode(),
    openSettings: () => settingsRequests.open(),
    close: shell.closeWindow,
    quit: shell.quitIfAllowed,
  });
  const menuBar = new MenuBar(window.messages, () => windowState.background);
  const menusWith = (codeView: Menu["items"] | undefined) =>
    buildMenu(actions, { platform: process.platform, title: PRODUCT_NAME, codeView });
  const menu = { update: () => menuBar.set(menusWith(code?.host.viewMenu)) };
  code = startCodeMode({
    browser,
    window,
    windowState,
    secrets,
    settings,
    appDir,
    dataFolder: options.data,
    chooseFolder: () => folders.choose(),
    setBadgeCount: (count) => setBadge("code", count),
    openOutside: (address) => windowGuard.openOutside(address),
    toggleFullScreen: () => actions.toggleFullScreen(),
    resetZoom: () => zoom.reset(),
    openMenuBar: () => menuBar.open(),
    otherMenus: () => menusWith([]),
    onMenuChange: menu.update,
    reportFailure,
  });
  menu.update();
  return { code, menu };
}

/** Registers the page's channels to the shell's services, and the services' clean-up steps for quitting. */
function startServices(
  { browser, windowState, settings, options, updater, beforeQuit }: Start,
  shell: ShellWithCode & { readonly menu: { update(): void } },
): void {
  const { appDir, helperFolder, window, page, desktop, shortcuts, dialogs, secrets, folders, code, pictures } = shell;
  const info: AppInfo = {
    version: RELEASE?.version ?? version,
    productName: PRODUCT_NAME,
    packaged: RELEASE !== undefined,
    platform: process.platform,
    origin: APP_ORIGIN,
  };
  const { setBadge, closeWindow: close, menu } = shell;
  registerWindowHandlers(window, windowState, { setBadge, close, onSkinChange: menu.update });
  registerComputerHandlers(window, { info, dataFolder: options.data, folders, windowGuard: shell.windowGuard });
  registerSecretHandlers(window.messages, secrets);
  registerFileHandlers(window.messages, dialogs);
  registerDiagnosticsHandler(window.messages, dialogs, { info, browser: browser.product });
  startUpdater(window.messages, updater, {
    mayQuit: shell.confirmWindowClose,
    prepare: async () => code?.host.quit.prepareForUpdate(),
  });
  const thisPc = createThisPc({
    ...{ appDir, helperFolder, dataFolder: options.data, isPackaged: info.packaged },
    ...{ window, dialogs, folders, secrets, shortcuts, desktop, settings, appProcess: browser.pid },
  });
  page.firstLoad
    .then(() => thisPc.start())
    .catch((error) => console.error("[local-computer] bots can't work on this computer:", error));
  registerIdeHandler(window.messages, {
    dialogs,
    approvedFolders: () => thisPc.supervisor.folders.paths,
    openInCodeMode: (link) => code?.openIfAllowed(link),
  });
  const speech = registerSpeechHandlers(window.messages, {
    platform: process.platform,
    cacheFolder: join(options.data, "speech"),
    prebuiltFolders: [resolve(options.page, "../mac-driver")],
    systemRoot: process.env.SystemRoot,
  });
  beforeQuit(() => thisPc.shutdown());
  beforeQuit(async () => speech.stop());
  startDesign({
    ...{ page: window.messages, dialogs, secrets, settings, code, pictures, appDir, beforeQuit },
    dataFolder: options.data,
    browserProgram: options.browser,
  });
  beforeQuit(async () => code?.host.quit.beforeQuit({ forUpdate: updater.updateInstallsOnQuit() }));
  beforeQuit(() => window.fireBeforeUnload());
}

/** Serves all of the app's origins except the page's own, and receives the browser's downloads. */
async function serveRequests({ browser, windowState, options }: Start, shell: ShellWithCode): Promise<Network> {
  const { window, previews, dialogs, pictures, code, windowGuard, reportFailure } = shell;
  const network = new Network(browser.devtools, {
    mayOpen: (document) => code?.application.mayOpen(document) ?? windowGuard.mayOpen(document),
    headerFor: (address, headers) => previews.headerFor(address, headers),
  });
  registerPreviewAuthHandler(window.messages, previews, network);
  await Promise.all([
    windowState.restore(window),
    network.serve(dialogs.origin, (request, frameId) => dialogs.handleRequest(request, frameId)),
    network.serve(PICTURES_ORIGIN, pictures),
    code && network.serve(CODE_ORIGIN, (request, frameId) => code.handleRequest(request, frameId)),
    allowLiveVoiceFrame(network),
    receiveDownloads(browser.devtools, {
      draftFolder: join(options.data, "downloads"),
      folder: downloadsFolder(),
      reportSaved: (path) => window.messages.send("file:saved", path),
      reportFailure: (name, detail) => reportFailure(`${name} wasn't saved`, detail),
    }),
  ]);
  return network;
}

/** Serves the page's files. Waits for the platform's settings, which are injected into the page. */
async function servePage({ settings, options, windowState }: Start, network: Network, page: AppPage): Promise<void> {
  const known = await settings;
  if (DEVELOPMENT_URL) return;
  const files = createPageFileHandler(options.page, known, { isInProcess: true });
  await network.serve(APP_ORIGIN, (request) =>
    page.isCrashPage(request.url) ? crashPage(windowState.background) : files(request),
  );
}

/**
 * Handles every way to open the app or a place in it: command lines, the tray icon, the quick switcher's shortcut and
 * links.
 */
function followEntryPoints({ browser, instance, parameters, options }: Start, shell: ShellWithCode): void {
  const { window, windowLife, page, desktop, shortcuts, code, zoom, appDir } = shell;
  openCommandLineTarget(parameters, shell);
  instance.onCommandLine((commandLine) => {
    if (windowLife.reopen(commandLine)) return;
    window.bringForward().catch(ignored("the window is closing"));
    openCommandLineTarget(commandLine, shell);
  });
  desktop.then((opened) =>
    createTray({ browser, desktop: opened, window, title: PRODUCT_NAME, quit: shell.quitIfAllowed }),
  );
  registerQuickSwitcher(shortcuts, (accelerator) => {
    if (windowLife.reopen()) return;
    window.bringForward().catch(ignored("the browser has exited"));
    code?.leaveCode();
    window.messages.send("quick-switcher:open", accelerator);
  });
  const hasCode = code?.host.isAvailable() === true;
  if (mayClaimLinks(appDir, RELEASE !== undefined)) {
    page.firstLoad.then(() => claimLinks(linkRegistry(appDir, options), { hasCode }));
  }
  page.firstLoad
    .then(() => loadPageZoom(browser, join(options.data, "zoom-extension")))
    .then((setZoom) => zoom.connect((factor) => void setZoom(factor).catch(ignored("the window is closing"))))
    .catch((error) => console.warn(`[orvane] the page's zoom cannot change: ${error.message}`));
}

/** Allows the app's page to embed the live voice service, whose player runs in a hidden frame. */
async function allowLiveVoiceFrame(network: Network): Promise<void> {
  const address = process.env.ORVANE_LIVE_VOICE_URL;
  if (!address) return;
  await network.rewriteResponses(new URL(address).origin, (headers) => withAppFrameAncestor(headers, APP_ORIGIN));
}

interface OpenTargets {
  readonly links: DeepLinks;
  readonly code: CodeMode | undefined;
  readonly reportFailure: (message: string, detail: string) => void;
}

/** Opens the link or folder that a command line names. */
function openCommandLineTarget(commandLine: readonly string[], { links, code, reportFailure }: OpenTargets): void {
  const link = deepLinkFrom(commandLine);
  const codeLink = commandLine.find(isCodeLink);
  const folder = commandLine.find(isAbsolute);
  if (link) {
    code?.leaveCode();
    links.openDeepLink(link);
  } else if (!code && (codeLink || folder)) {
    reportFailure("Only Code can open this", `This app comes without it: ${codeLink ?? folder}`);
  } else if (codeLink) code?.openLink(codeLink);
  else if (folder) code?.openFolder(folder);
}

/** Returns the registry for link schemes. A link that the system opens starts this app with the options of this run. */
function linkRegistry(appDir: string, { data, page, startOptions }: Start["options"]) {
  const script = [join(appDir, "scripts/start.mjs"), ...startOptions];
  const command = linkCommand({ script, dataFolder: data, environment: process.env });
  return schemeRegistry({ command, icon: join(page, "orvane-icon.png") });
}
