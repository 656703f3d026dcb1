import { existsSync } from "node:fs";
import { join, resolve } from "node:path";

export const BRIDGE_SCRIPT = "preload.js";

/** The locations of the code application's files. */
export interface CodeLayout {
  /** The resources folder; undefined in a checkout. */
  readonly resources: string | undefined;
  /** The folder of the desktop modules. */
  readonly zoravarDist: string;
  /** The folder of the built page. */
  readonly appDist: string;
}

export function codeLayout(appDir: string, isInstalled: boolean, env = process.env): CodeLayout {
  if (isInstalled) {
    const resources = packagedCodeResources(join(appDir, "dist"));
    return { resources, zoravarDist: join(resources, "dist"), appDist: join(resources, "app-dist") };
  }
  const root = codeRoot(appDir, env);
  return {
    resources: undefined,
    zoravarDist: join(root, "packages/zoravar/dist"),
    appDist: resolve(env.ORVANE_CODE_APP_DIST || join(root, "packages/app/dist")),
  };
}

export function isCodeBuilt({ zoravarDist, appDist }: CodeLayout): boolean {
  return existsSync(join(zoravarDist, BRIDGE_SCRIPT)) && existsSync(join(appDist, "index.html"));
}

/** Whether a running daemon would block the update of the code application's files. */
export function updateReplacesCode(platform: string = process.platform): boolean {
  return platform === "win32" || platform === "darwin";
}

function codeRoot(appDir: string, env: NodeJS.ProcessEnv): string {
  return resolve(env.ORVANE_CODE_DIR || join(appDir, "..", "orvane-ide"));
}

function packagedCodeResources(resources: string): string {
  return join(resources, "orvane-code");
}
