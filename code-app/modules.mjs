const ABSENT = [
  "window/host-contents",
  "features/notifications",
  "features/editor-targets/ipc",
  "features/browser-automation/ipc",
  "features/snapshot-shortcut",
  "features/menu",
  "browser-host",
  "features/browser-webviews/index",
];

const IN_DESKTOP = [
  "preload",
  "daemon/daemon-manager",
  "daemon/local-transport",
  "daemon/quit-lifecycle",
  "settings/desktop-settings",
  "login-shell-env",
  "window/window-manager",
  "window/chrome",
  "features/dialogs",
  "features/opener",
  "features/orvane-zoravar/ipc",
  "agent-navigation",
  "open-project-routing",
];

/**
 * The files of the built modules folder, with their sources. Those under `node_modules/` are our own code: the folder
 * only lets the shell's loader resolve them by name.
 */
export const CODE_MODULES = {
  ...Object.fromEntries(IN_DESKTOP.map((name) => [name, `code-app/desktop/${name}.ts`])),
  ...Object.fromEntries(ABSENT.map((name) => [name, "code-app/desktop/absent-feature.ts"])),
  "daemon/main": "code-app/daemon/main.ts",
  "node_modules/@dezarodiv/server/daemon-control": "code-app/daemon/control.ts",
  "node_modules/@dezarodiv/client/internal/daemon-client": "code-app/client/daemon-client.ts",
  "node_modules/@dezarodiv/protocol/agent-deep-link": "code-app/links/agent-link.ts",
  "node_modules/@dezarodiv/protocol/open-link": "code-app/links/open-link.ts",
  "node_modules/ws": "code-app/client/web-socket.ts",
};
