import type { CodeModules, CodeRuntime, WindowManagerOptions } from "@shared/code/desktop-modules";
import type { SessionResult } from "@shared/code/session";
import { updateReplacesCode } from "./layout";
import type { CodeSecrets } from "./secrets";

const UPDATES_WITH_ORVANE = "Orvane Code updates with Orvane.";

interface Services {
  readonly runtime: CodeRuntime;
  readonly version: string;
  readonly secrets: CodeSecrets;
  readonly windows: WindowManagerOptions;
  readonly openOutside: (address: string) => Promise<unknown>;
}

/** Registers the channels of the code application's modules, and the channels for its secrets and session. */
export function registerFeatures(
  code: CodeModules,
  { runtime, version, secrets, windows, openOutside }: Services,
): void {
  code.daemon.register(runtime, commandOverrides(version));
  code.windows.register(runtime, windows);
  const { hostContents, dialogs, notifications, editors, automation, zoravarApp, snapshot, menu } = code;
  const features = [hostContents, dialogs, notifications, editors, automation, zoravarApp, snapshot, menu];
  for (const feature of [...features, code.browserHost, code.webviews, code.phoneAccess]) feature.register(runtime);

  const open = code.opener.createOpener(openOutside);
  runtime.handle("havrel:opener:openUrl", (_page, address) => open(address));
  runtime.handle("orvane:secrets:get", (_page, key) => secrets.get(key));
  runtime.handle("orvane:secrets:set", (_page, key, value) => secrets.set(key, value));
  runtime.handle("orvane:secrets:delete", (_page, key) => secrets.delete(key));
  runtime.handle("orvane:secrets:keys", () => secrets.keys());
  runtime.handle("orvane-host:session", async (_page, op): Promise<SessionResult> => {
    if (op === "refresh") return secrets.refresh();
    return op === "signout" ? secrets.signOut() : { ok: false, kind: "rejected" };
  });
}

/** Replaces update commands of the code application: the shell updates it together with itself. */
function commandOverrides(version: string): Record<string, () => unknown> {
  const refuseCli = () => {
    throw new Error("The Orvane Code command line isn't installed from inside Orvane on this platform yet.");
  };
  return {
    check_app_update: () => ({
      hasUpdate: false,
      readyToInstall: false,
      currentVersion: version,
      latestVersion: version,
      body: null,
      date: null,
      errorMessage: null,
      downloadInProgress: false,
      notice: UPDATES_WITH_ORVANE,
    }),
    download_app_update: () => ({ downloaded: false, version: null, message: UPDATES_WITH_ORVANE }),
    install_app_update: () => ({ installed: false, version: null, message: UPDATES_WITH_ORVANE }),
    ...(!updateReplacesCode() && { install_cli: refuseCli }),
  };
}
