import type { AgentTarget, BotTarget, CodeModules, Inbox } from "@shared/code/desktop-modules";

/** A `require` rooted in the code application's modules folder: the shell's only way into that application. */
export type ModuleLoader = NodeJS.Require;

export interface LoadedCode extends CodeModules {
  readonly agentInbox: Inbox<AgentTarget>;
  readonly linkInbox: Inbox<BotTarget>;
}

export const DAEMON_MODULE = "./daemon/daemon-manager";

/** Throws if any module fails to load. */
export function loadCodeModules(load: ModuleLoader): LoadedCode {
  const modules: CodeModules = {
    daemon: load(DAEMON_MODULE),
    transport: load("./daemon/local-transport"),
    quit: load("./daemon/quit-lifecycle"),
    settings: load("./settings/desktop-settings"),
    loginEnv: load("./login-shell-env"),
    windows: load("./window/window-manager"),
    hostContents: load("./window/host-contents"),
    chrome: load("./window/chrome"),
    dialogs: load("./features/dialogs"),
    notifications: load("./features/notifications"),
    opener: load("./features/opener"),
    editors: load("./features/editor-targets/ipc"),
    automation: load("./features/browser-automation/ipc"),
    zoravarApp: load("./features/orvane-zoravar/ipc"),
    phoneAccess: load("./phone-access/phone-access"),
    snapshot: load("./features/snapshot-shortcut"),
    menu: load("./features/menu"),
    browserHost: load("./browser-host"),
    webviews: load("./features/browser-webviews/index"),
    navigation: load("./agent-navigation"),
    openProject: load("./open-project-routing"),
    agentLink: load("@dezarodiv/protocol/agent-deep-link"),
    orvaneLink: load("@dezarodiv/protocol/open-link"),
  };
  const { AgentNavigationInbox, DeepLinkInbox } = modules.navigation;
  return { ...modules, agentInbox: new AgentNavigationInbox(), linkInbox: new DeepLinkInbox() };
}

export function codeVersion(load: ModuleLoader): string {
  try {
    return String(load("./package.json").version ?? "");
  } catch {
    return "";
  }
}
