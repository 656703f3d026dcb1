import { join } from "node:path";
import type { AppInfo } from "@shared/bridge";
import { pageFiles } from "@shared/start/page-files";
import { version } from "../package.json";
import { bridgeMembers } from "./bridge/members";
import { FolderPicker } from "./computer/folder-picker";
import { offerComputer } from "./computer/offer-computer";
import { receiveDownloads } from "./files/downloads";
import { offerFiles } from "./files/offer-files";
import { AppWindow } from "./host/app-window";
import type { Browser } from "./host/browser";
import { Dialogs } from "./host/dialogs/dialogs";
import { Network } from "./host/network";
import { downloadsFolder, openWithSystem } from "./host/system";
import type { Instance } from "./instance/instance";
import { DeepLinks, deepLinkFrom } from "./links/deep-links";
import { offerOrvaneIde } from "./links/orvane-ide";
import { offerDiagnostics } from "./log/offer-diagnostics";
import { RendererLog } from "./log/renderer-log";
import { offerPreviewSignIn, PreviewSignIn } from "./previews/preview-sign-in";
import { offerSecrets } from "./secrets/page-secrets";
import { SecretStore } from "./secrets/secret-store";
import { CrashGuard } from "./window/crash-guard";
import { DOWN_PATH, downPage } from "./window/down-page";
import { offerWindow } from "./window/offer-window";
import { OneWindow } from "./window/one-window";
import { keepLargeEnough } from "./window/smallest-size";
import type { WindowMemory } from "./window/window-memory";

export const PRODUCT_NAME = "Orvane Zoravar";

/** The page's origin. No server listens there: the shell intercepts its browser's requests. */
const ORIGIN = "http://orvanebot.localhost";

interface Start {
  readonly browser: Browser;
  readonly memory: WindowMemory;
  readonly instance: Instance;
  /** The positional command-line arguments. */
  readonly parameters: readonly string[];
  /** The platform settings to inject into the page. */
  readonly settings: Promise<object>;
  readonly options: { readonly data: string; readonly page: string; readonly browser: string };
  readonly quit: () => void;
}

/** Sets up all shell services and loads the app into the browser's window. */
export async function showApp(start: Start): Promise<void> {
  const { browser, memory, instance, parameters, settings, options, quit } = start;
  const window = await AppWindow.take(browser);
  const log = new RendererLog(join(options.data, "logs"));
  const previews = new PreviewSignIn();
  const dialogs = new Dialogs(browser, window, () => memory.ground);
  const oneWindow = new OneWindow(browser, {
    home: ORIGIN,
    dialogs: dialogs.origin,
    openOutside: (address) => openWithSystem(address, options.browser),
  });
  const network = new Network(browser.devtools, {
    mayOpen: (document) => oneWindow.mayOpen(document),
    headerFor: (address, headers) => previews.headerFor(address, headers),
  });
  const info: AppInfo = {
    version,
    productName: PRODUCT_NAME,
    packaged: false,
    platform: process.platform,
    origin: ORIGIN,
  };

  const links = new DeepLinks(window.messages);
  const secrets = new SecretStore(options.data);
  const folders = new FolderPicker(dialogs);
  offerWindow(window, memory);
  offerComputer(window, { info, dataFolder: options.data, folders, oneWindow });
  offerSecrets(window.messages, secrets);
  offerPreviewSignIn(window.messages, previews, network);
  offerFiles(window.messages, dialogs);
  offerDiagnostics(window.messages, dialogs, { info, browser: browser.product });
  offerOrvaneIde(window.messages, { dialogs, approvedFolders: () => [] });

  const tellFailure = (name: string, detail: string) => {
    const words = { title: PRODUCT_NAME, message: `${name} wasn't saved`, detail, buttons: ["OK"] };
    dialogs.askWith(words).catch(() => {}); // The window is closing, which also ends the download.
  };
  const downloads = { draftFolder: join(options.data, "downloads"), folder: downloadsFolder(), tellFailure };
  await Promise.all([
    memory.restore(window),
    network.serve(dialogs.origin, (request, frameId) => dialogs.answer(request, frameId)),
    receiveDownloads(browser.devtools, downloads),
  ]);

  const openLink = (commandLine: readonly string[]) => {
    const link = deepLinkFrom(commandLine);
    if (link) links.open(link);
  };
  openLink(parameters);
  instance.receive((commandLine) => {
    window.bringForward().catch(() => {}); // The window is closing.
    openLink(commandLine);
  });

  const load = (path = "/") =>
    window.load(ORIGIN + path).catch((problem) => log.write(`[renderer] load failed: ${problem.message}`));
  const isDownPage = (address: string) => address === ORIGIN + DOWN_PATH;
  let isDown = false;
  const leaveDown = () => {
    if (!isDown) load(DOWN_PATH); // If the crash page crashes too, give up.
    isDown = true;
  };
  const crashes = new CrashGuard({ reload: load, leaveDown });
  const checkSize = keepLargeEnough(window);
  let hasBeenHome = false;
  const served = settings.then((known) => {
    const files = pageFiles(options.page, known);
    return network.serve(ORIGIN, (request) => (isDownPage(request.url) ? downPage(memory.ground) : files(request)));
  });
  const prepared = window.prepare({
    origin: ORIGIN,
    bridge: "vyr",
    plan: bridgeMembers(ORIGIN),
    events: {
      moved(place) {
        memory.moved(place);
        checkSize(place);
      },
      maximized: (isMaximized) => window.messages.send("window:maximized-changed", isMaximized),
      documentOpened(address) {
        isDown = isDownPage(address);
        links.documentGone();
        const isHome = new URL(address).origin === ORIGIN;
        // An iframe can navigate the window to about:blank, which makes no request that could be blocked.
        if (!isHome && hasBeenHome) load();
        hasBeenHome ||= isHome;
      },
      documentLoaded: () => crashes.loaded(),
      crashed(reason, code) {
        log.write(`[renderer] gone: ${reason} exitCode=${code}`);
        links.documentGone();
        crashes.crashed();
      },
      consoleLine: (line) => log.takeConsoleLine(line),
      linkOpened: (address) => oneWindow.leave(address),
      closed: quit,
    },
  });
  await Promise.all([served, prepared]);
  await load();
  if (process.env.ORVANEBOT_DEVTOOLS) await window.openDeveloperTools();
}
