import type { UpdaterState } from "@shared/bridge";
import { translate } from "@/lib/language/translate";
import { installsInTerminal, updateCheckProblem } from "@/lib/updates/use-updater-state";

const ERROR_TEXT_MAX = 140;

export type UpdaterOperation = "check" | "download" | "install";

export function nextOperation({ status }: UpdaterState): UpdaterOperation {
  if (status === "available") return "download";
  return status === "downloaded" ? "install" : "check";
}

export function isUpdating({ status }: UpdaterState): boolean {
  return status === "downloading" || status === "preparing" || status === "installing";
}

/** The subtitle of the Updates row. */
export function updateStatusText(state: UpdaterState): string {
  const { version = "", percent, message } = state;
  switch (state.status) {
    case "idle":
      return updateCheckProblem(message) ?? translate("settings.updates.latest");
    case "checking":
      return translate("settings.updates.checking");
    case "available":
      return translate("settings.updates.available", { version });
    case "downloading":
      return percent === undefined
        ? translate("settings.updates.startingDownload")
        : translate("settings.updates.downloading", { percent: Math.round(percent) });
    case "preparing":
      return translate("settings.updates.preparing");
    case "downloaded":
      return translate(installsInTerminal(state) ? "settings.updates.readyInstall" : "settings.updates.ready", {
        version,
      });
    case "installing":
      return message || installingText(state);
    case "handed-off":
      return translate("settings.updates.handedOff");
    case "error":
      return translate("settings.updates.failed", { message: message || translate("settings.updates.unknownError") });
  }
}

export function updateButtonText(state: UpdaterState): string {
  if (state.retryable === false) return translate("settings.updates.quitReopen");
  if (state.status === "available") return translate("settings.updates.download");
  if (state.status === "downloaded")
    return translate(installsInTerminal(state) ? "settings.updates.install" : "settings.updates.restart");
  if (state.status === "preparing") return translate("settings.updates.preparingShort");
  return state.status === "installing" ? installingButtonText(state) : translate("settings.updates.check");
}

export function installingButtonText(state: UpdaterState): string {
  return translate(installsInTerminal(state) ? "settings.updates.opening" : "settings.updates.restartingShort");
}

export function bannerTexts(state: UpdaterState, brand: string): readonly [title: string, detail: string] {
  const { version, percent, message } = state;
  switch (state.status) {
    case "available":
      return [`${brand} ${version} is available`, "A newer version is ready to download."];
    case "downloading":
      return [
        `Downloading ${version ?? "update"}…`,
        percent === undefined ? translate("settings.updates.startingDownload") : `${Math.round(percent)}%`,
      ];
    case "preparing":
      return [translate("sidebar.update.preparing"), translate("settings.updates.preparing")];
    case "downloaded":
      return [
        `${version} is ready`,
        installsInTerminal(state) ? "Copy the install command and open a terminal." : "Restart to finish updating.",
      ];
    case "installing":
      return [
        installingText(state),
        installsInTerminal(state) ? "Copying the command…" : message || `${brand} will reopen in a moment.`,
      ];
    case "handed-off":
      return [
        "Finish in a terminal",
        state.terminalOpened
          ? "Command copied — paste it in the terminal that opened."
          : "Command copied — paste it in a terminal to finish.",
      ];
    case "idle":
    case "checking":
    case "error":
      return ["Update failed", failureText(state, brand)];
  }
}

/** Shortens an updater error to one line for the user. */
function updateErrorText(error: string | undefined): string {
  if (!error) return "Something went wrong.";
  if (/cannot find.*\.yml|404/i.test(error)) return "No update has been published for this platform yet.";
  if (/cannot be reached|ENOTFOUND|ECONNREFUSED|ETIMEDOUT|net::/i.test(error))
    return "Couldn't reach the update server.";
  return (error.split("\n")[0] ?? "").slice(0, ERROR_TEXT_MAX);
}

function failureText({ message, retryable }: UpdaterState, brand: string): string {
  if (retryable !== false) return updateErrorText(message);
  const reason = updateErrorText(message?.split(" Quit and reopen ")[0]);
  return `${reason} Quit and reopen ${brand} before trying the update again.`;
}

function installingText(state: UpdaterState): string {
  return translate(installsInTerminal(state) ? "settings.updates.openingTerminal" : "settings.updates.restarting");
}
