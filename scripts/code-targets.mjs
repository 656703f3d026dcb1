import { readFileSync } from "node:fs";
import { join } from "node:path";
import { projectFolder } from "./set-up.mjs";

/** The folder into which a checkout builds the code application, in the layout that the shell expects. */
export const CODE_FOLDER = join(projectFolder, "dist/code-app");

/** Modules that the shell loads for features which the code application does not have. */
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
  "phone-access/phone-access",
  "agent-navigation",
  "open-project-routing",
];

/**
 * The files of the built modules folder, with their sources. Those under `node_modules/` are our own code: the folder
 * only lets the shell's loader resolve them by name.
 */
const MODULES = {
  ...Object.fromEntries(IN_DESKTOP.map((name) => [name, `code-app/desktop/${name}.ts`])),
  ...Object.fromEntries(ABSENT.map((name) => [name, "code-app/desktop/absent-feature.ts"])),
  "daemon/main": "code-app/daemon/main.ts",
  "node_modules/@dezarodiv/server/daemon-control": "code-app/daemon/control.ts",
  "node_modules/@dezarodiv/client/internal/daemon-client": "code-app/client/daemon-client.ts",
  "node_modules/@dezarodiv/protocol/agent-deep-link": "code-app/links/agent-link.ts",
  "node_modules/@dezarodiv/protocol/open-link": "code-app/links/open-link.ts",
  "node_modules/ws": "code-app/client/web-socket.ts",
};

/**
 * The modules are CommonJS, so that the shell can load them synchronously.
 * @type {import("vite").Plugin}
 */
const packageRecord = {
  name: "code-package-record",
  generateBundle() {
    const { version } = JSON.parse(readFileSync(join(projectFolder, "package.json"), "utf8"));
    this.emitFile({ type: "asset", fileName: "package.json", source: JSON.stringify({ type: "commonjs", version }) });
  },
};

/** @type {import("./build.mjs").Target[]} */
export const CODE_TARGETS = [
  {
    name: "code-modules",
    sources: ["code-app", "package.json", "scripts/code-targets.mjs"],
    entry: MODULES["daemon/main"],
    releaseDir: "orvane-code/dist",
    config: {
      plugins: [packageRecord],
      build: {
        ssr: true,
        ssrEmitAssets: true,
        outDir: join(CODE_FOLDER, "packages/zoravar/dist"),
        rolldownOptions: {
          input: MODULES,
          output: { format: "cjs", entryFileNames: "[name].js", chunkFileNames: "chunks/[name].js" },
        },
      },
    },
  },
  {
    name: "code-page",
    sources: ["code-app", "src/ui/page.css", "src/ui/tokens.css"],
    releaseDir: "orvane-code/app-dist",
    config: {
      root: join(projectFolder, "code-app/page"),
      configFile: join(projectFolder, "vite.config.ts"),
      build: { outDir: join(CODE_FOLDER, "packages/app/dist"), emptyOutDir: true },
    },
  },
];
