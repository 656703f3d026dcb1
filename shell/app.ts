import { isAbsolute, join, resolve } from "node:path";
import type { AppInfo } from "@shared/bridge";
import { PICTURES_ORIGIN } from "@shared/design/pictures-origin";
import { ignored } from "@shared/errors/ignored";
import { compileSwift } from "@shared/programs/compile-program";
import { pageFiles } from "@shared/start/page-files";
import { RELEASE } from "@shared/start/release";
import { version } from "../package.json";
import { bridgeMembers } from "./bridge/members";
import { isCodeLink } from "./code/chat-link";
import { type CodeMode, startCodeMode } from "./code/code-mode";
import { CODE_ORIGIN } from "./code/page-files";
import { registerComputerHandlers } from "./computer/computer-handlers";
import { FolderPicker } from "./computer/folder-picker";
import { startDesign } from "./design/start-design";
import { localPictures } from "./design/web-services/local-pictures";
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
import { createThisPc } from "./this-pc/start-this-pc";
import { createTray } from "./tray/tray";
import { startUpdater } from "./updates/start-updater";
import type { Updater } from "./updates/updater";
import { AppPage } from "./window/app-page";
import { crashPage } from "./window/crash-page";
import { withAppFrameAncestor } from "./window/frame-policy";
import { mayClose } from "./window/may-close";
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
const APP_ORIGIN = DEVELOPMENT_URL ? new URL(DEVELOPMENT_URL).origin : "http://orvanebot.localhost";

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
  /** Quits and starts the app anew with these command-line arguments. */
  readonly restart: (parameters: readonly string[]) => void;
  /** Adds a step that quitting awaits while the browser still runs. Steps run in reverse order. */
  readonly beforeQuit: (step: () => Promise<unknown>) => void;
}

/** Sets up all shell services and loads the app into the browser's window. */
export async function showApp(start: Start): Promise<void> {
  const { browser, bus, windowState, instance, parameters, settings, options, updater, quit, restart, beforeQuit } =
    start;
  const appDir = resolve(options.page, "../..");
  /** Holds the helper programs that are compiled on first use. */
  const helperFolder = join(options.data, "helpers");
  const window = await AppWindow.attach(browser);
  const windowLife = new WindowLife(browser.devtools, { platform: process.platform, quit, restart });
  const log = new RendererLog(join(options.data, "logs"));
  const page = new AppPage(window, APP_ORIGIN, log);
  const desktop = page.firstLoad.then(() =>
    openSystemDesktop({
      bus,
      distFolder: join(appDir, "dist"),
      compileHelper: (program) => compileSwift({ ...program, folder: helperFolder }),
    }),
  );
  const shortcuts = globalShortcuts(desktop);
  const previews = new PreviewSignIn();
  const dialogs = new Dialogs(browser, window, () => windowState.background);
  /** Shows a dialog about a failure that no control of the page reports. */
  const reportFailure = async (message: string, detail: string) => {
    await page.firstLoad; // A dialog needs the window's page.
    const notice = { title: PRODUCT_NAME, message, detail, buttons: ["OK"] };
    await dialogs.showMessage(notice).catch(ignored("the window is closing"));
  };
  const mayUserClose = () => mayClose({ window, dialogs, title: PRODUCT_NAME });
  const quitIfAllowed = async () => {
    if (await mayUserClose()) quit();
  };
  const closeWindow = async () => {
    if (window.hidesOnClose || (await mayUserClose())) await window.close();
  };
  const windowGuard = new SingleWindowGuard(browser, {
    home: APP_ORIGIN,
    dialogs: dialogs.origin,
    openOutside: (address) => openWithSystem(address, options.browser),
    reportFailure,
  });
  const secrets = new SecretStore(options.data);
  const folders = new FolderPicker(dialogs);
  const setBadge = summedBadge(window, bus);
  const code = startCodeMode({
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
    openMenuBar: () => menuBar.open(),
    otherMenus: () => menusWith([]),
    onMenuChange: () => updateMenu(),
    reportFailure,
  });
  const network = new Network(browser.devtools, {
    mayOpen: (document) => code?.application.mayOpen(document) ?? windowGuard.mayOpen(document),
    headerFor: (address, headers) => previews.headerFor(address, headers),
  });
  const info: AppInfo = {
    version: RELEASE?.version ?? version,
    productName: PRODUCT_NAME,
    packaged: RELEASE !== undefined,
    platform: process.platform,
    origin: APP_ORIGIN,
  };

  const links = new DeepLinks(window.messages, reportFailure);
  const settingsRequests = new SettingsRequests(window.messages);
  const documentGone = () => {
    links.documentGone();
    settingsRequests.documentGone();
    code?.documentGone();
  };
  const pictures = localPictures(settings);
  registerWindowHandlers(window, windowState, { setBadge, close: closeWindow, onSkinChange: () => updateMenu() });
  registerComputerHandlers(window, { info, dataFolder: options.data, folders, windowGuard });
  registerSecretHandlers(window.messages, secrets);
  registerPreviewAuthHandler(window.messages, previews, network);
  registerFileHandlers(window.messages, dialogs);
  registerDiagnosticsHandler(window.messages, dialogs, { info, browser: browser.product });
  startUpdater(window.messages, updater, {
    mayQuit: mayUserClose,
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
  beforeQuit(() => window.announceUnload());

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

  openFrom(parameters, { links, code, reportFailure });
  instance.receive((commandLine) => {
    if (windowLife.reopen(commandLine)) return;
    window.bringForward().catch(ignored("the window is closing"));
    openFrom(commandLine, { links, code, reportFailure });
  });

  const checkSize = enforceMinimumSize(window);
  const served = settings.then((known) => {
    if (DEVELOPMENT_URL) return undefined;
    const files = pageFiles(options.page, known);
    return network.serve(APP_ORIGIN, (request) =>
      page.isCrashPage(request.url) ? crashPage(windowState.background) : files(request),
    );
  });
  desktop.then((opened) => createTray({ browser, desktop: opened, window, title: PRODUCT_NAME, quit: quitIfAllowed }));
  registerQuickSwitcher(shortcuts, (accelerator) => {
    if (windowLife.reopen()) return;
    window.bringForward().catch(ignored("the browser has exited"));
    code?.leaveCode();
    window.messages.send("quick-switcher:open", accelerator);
  });
  const hasCode = code?.host.available() === true;
  if (mayClaimLinks(appDir, info.packaged)) {
    page.firstLoad.then(() => claimLinks(linkRegistry(appDir, options), { hasCode }));
  }
  const zoom = new PageZoom(windowState.defaultZoom);
  page.firstLoad
    .then(() => loadPageZoom(browser, join(options.data, "zoom-extension")))
    .then((setZoom) => zoom.connect((factor) => void setZoom(factor).catch(ignored("the window is closing"))))
    .catch((error) => console.warn(`[orvane] the page's zoom cannot change: ${error.message}`));
  const actions = menuActions({
    window,
    reportFailure,
    zoom,
    settings,
    distFolder: join(appDir, "dist"),
    openOutside: (address) => windowGuard.openOutside(address),
    leaveCode: () => code?.leaveCode(),
    openSettings: () => settingsRequests.open(),
    close: closeWindow,
    quit: quitIfAllowed,
  });
  const menuBar = new MenuBar(window.messages, () => windowState.background);
  const menusWith = (codeView: Menu["items"] | undefined) =>
    buildMenu(actions, { platform: process.platform, title: PRODUCT_NAME, codeView });
  const updateMenu = () => menuBar.set(menusWith(code?.host.viewMenu));
  updateMenu();
  const prepared = window.prepare({
    origin: APP_ORIGIN,
    bridge: "vyr",
    plan: bridgeMembers(APP_ORIGIN, { hasCode }),
    events: {
      moved(place) {
        windowState.moved(place);
        checkSize(place);
        if (place.state !== "minimized") zoom.resized(place.bounds.width);
      },
      maximized: (isMaximized) => window.messages.send("window:maximized-changed", isMaximized),
      documentOpened(address) {
        documentGone();
        page.documentOpened(address);
      },
      documentLoaded: () => page.documentLoaded(),
      crashed(reason, exitCode) {
        documentGone();
        page.crashed(reason, exitCode);
      },
      consoleLine: (line) => log.takeConsoleLine(line),
      linkOpened: (address) => windowGuard.leave(address),
      closed: () => windowLife.closed(),
    },
  });
  await Promise.all([served, prepared]);
  await page.load();
  if (process.env.ORVANEBOT_DEVTOOLS) await window.openDeveloperTools();
}

/** The live voice service's player runs in a hidden frame of the app's page. */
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
function openFrom(commandLine: readonly string[], { links, code, reportFailure }: OpenTargets): void {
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

/** Registers link schemes with the system, which then starts this app with the options of this start. */
function linkRegistry(appDir: string, { data, page, startOptions }: Start["options"]) {
  const script = [join(appDir, "scripts/start.mjs"), ...startOptions];
  const command = linkCommand({ script, dataFolder: data, environment: process.env });
  return schemeRegistry({ command, icon: join(page, "orvane-icon.png") });
}
