import type { Menu, MenuItem } from "../host/menu-bar/menu";

export interface MenuActions {
  readonly close: () => void;
  readonly quit: () => void;
  readonly openSettings: () => void;
  /** Simulates a key chord in the page, such as "CmdOrCtrl+Z". */
  readonly press: (accelerator: string) => void;
  readonly reload: () => void;
  readonly forceReload: () => void;
  readonly openDeveloperTools: () => void;
  readonly resetZoom: () => void;
  readonly zoomIn: () => void;
  readonly zoomOut: () => void;
  readonly toggleFullScreen: () => void;
  readonly minimize: () => void;
  readonly openWebSite: () => void;
  readonly openNotices: () => void;
}

/**
 * Sends an item's keys to the page while the focus is in a terminal, where Ctrl+W deletes a word, or in a bot's browser
 * that the user controls. On macOS, the menu uses the Command key, which these do not need.
 */
const remoteKeys = (isMac: boolean) => (isMac ? {} : { pageTakesKeysIn: ".xterm, [data-remote-keys]" });

interface Options {
  readonly platform: string;
  readonly title: string;
  /** The View menu of code mode; undefined while Code is hidden. */
  readonly codeView?: Menu["items"] | undefined;
}

/**
 * Builds the app's menus. On macOS the File menu is omitted while Code is visible, because its Close item would close
 * Code's tabs.
 */
export function buildMenu(actions: MenuActions, { platform, title, codeView }: Options): readonly Menu[] {
  const isMac = platform === "darwin";
  return [
    ...(isMac ? [appMenu(actions, title)] : []),
    ...(isMac && codeView ? [] : [fileMenu(actions, isMac)]),
    editMenu(actions),
    codeView ? { label: "View", items: codeView } : viewMenu(actions, isMac),
    windowMenu(actions),
    {
      label: "Help",
      items: [
        { label: "Orvane", click: actions.openWebSite },
        { label: "Third-party notices", click: actions.openNotices },
      ],
    },
  ];
}

export function appMenu({ openSettings, quit }: Pick<MenuActions, "openSettings" | "quit">, title: string): Menu {
  return {
    label: title,
    items: [
      { label: "Preferences…", accelerator: "CmdOrCtrl+,", click: openSettings },
      "separator",
      { label: `Quit ${title}`, accelerator: "CmdOrCtrl+Q", click: quit },
    ],
  };
}

export function fileMenu({ close, quit }: Pick<MenuActions, "close" | "quit">, isMac: boolean): Menu {
  const closeItem = { label: "Close", accelerator: "CmdOrCtrl+W", ...remoteKeys(isMac), click: close };
  const quitItem = { label: "Quit", accelerator: "CmdOrCtrl+Q", ...remoteKeys(isMac), click: quit };
  return { label: "File", items: isMac ? [closeItem] : [closeItem, quitItem] };
}

/** Builds the Edit menu. Its items send their key chords to the page, so that the page's own undo works too. */
export function editMenu({ press }: Pick<MenuActions, "press">): Menu {
  const item = (label: string, accelerator: string): MenuItem => ({
    label,
    accelerator,
    isHandledElsewhere: true,
    click: () => press(accelerator),
  });
  return {
    label: "Edit",
    items: [
      item("Undo", "CmdOrCtrl+Z"),
      item("Redo", "CmdOrCtrl+Shift+Z"),
      "separator",
      item("Cut", "CmdOrCtrl+X"),
      item("Copy", "CmdOrCtrl+C"),
      item("Paste", "CmdOrCtrl+V"),
      item("Select All", "CmdOrCtrl+A"),
    ],
  };
}

export function viewMenu(actions: MenuActions, isMac: boolean): Menu {
  const pageTakesKeysIn = '[data-app-mode="design"]'; // In design mode, these keys zoom the canvas.
  return {
    label: "View",
    items: [
      { label: "Reload", accelerator: "CmdOrCtrl+R", ...remoteKeys(isMac), click: actions.reload },
      { label: "Force Reload", accelerator: "CmdOrCtrl+Shift+R", click: actions.forceReload },
      {
        label: "Developer Tools",
        accelerator: isMac ? "Alt+CmdOrCtrl+I" : "CmdOrCtrl+Shift+I",
        click: actions.openDeveloperTools,
      },
      "separator",
      { label: "Actual Size", accelerator: "CmdOrCtrl+0", pageTakesKeysIn, click: actions.resetZoom },
      {
        label: "Zoom In",
        accelerator: "CmdOrCtrl+=",
        alternatives: ["CmdOrCtrl+Plus"],
        pageTakesKeysIn,
        click: actions.zoomIn,
      },
      {
        label: "Zoom Out",
        accelerator: "CmdOrCtrl+-",
        alternatives: ["CmdOrCtrl+Shift+_"],
        pageTakesKeysIn,
        click: actions.zoomOut,
      },
      "separator",
      {
        label: "Full Screen",
        accelerator: isMac ? "Ctrl+CmdOrCtrl+F" : "F11",
        isHandledElsewhere: true,
        click: actions.toggleFullScreen,
      },
    ],
  };
}

export function windowMenu({ minimize, close }: Pick<MenuActions, "minimize" | "close">): Menu {
  return {
    label: "Window",
    items: [
      { label: "Minimize", click: minimize },
      { label: "Close", click: close },
    ],
  };
}
