import type { UpdaterState } from "@shared/bridge";
import { ignored } from "@shared/errors/ignored";
import { Check, Download, RefreshCw } from "lucide-react";
import { useEffect, useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { installsInTerminal, updateCheckProblem } from "@/lib/updates/use-updater-state";
import { Spinner } from "@/ui";
import type { SidebarMenuItem } from "../footer/sidebar-popover-menu";

/** How long "You're up to date" is shown after a manual check. */
const UP_TO_DATE_MS = 3000;

export type UpdatePhase = UpdaterState["status"] | "up-to-date";

export function updatePhaseLabel(phase: UpdatePhase, state: Partial<UpdaterState>): string {
  const { version = "", percent, message } = state;
  switch (phase) {
    case "available":
      return collapseDoubleSpace(translate("sidebar.update.available", { version }));
    case "downloading":
      return percent === undefined
        ? translate("sidebar.update.startingDownload")
        : translate("sidebar.update.downloading", { percent: Math.round(percent) });
    case "preparing":
      return translate("sidebar.update.preparing");
    case "handed-off":
      return translate("sidebar.update.handedOff");
    case "downloaded":
      return collapseDoubleSpace(
        translate(installsInTerminal(state) ? "sidebar.update.readyInstall" : "sidebar.update.ready", { version }),
      );
    case "installing":
      return (
        message || translate(installsInTerminal(state) ? "sidebar.update.openingTerminal" : "sidebar.update.installing")
      );
    case "checking":
      return translate("sidebar.update.checking");
    case "error":
      return message?.trim() || translate("sidebar.update.failed");
    case "up-to-date":
      return updateCheckProblem(message) ?? translate("sidebar.update.upToDate");
    case "idle":
      return translate("sidebar.update.check");
  }
}

export interface UpdateEntry {
  readonly item: SidebarMenuItem;
  /** Whether to show a badge on the closed account menu. */
  readonly showUpdateBadge: boolean;
}

/** The account menu's update item; undefined if the desktop shell has no updater. */
export function useUpdateMenuItem(): UpdateEntry | undefined {
  const [state, setState] = useState<Partial<UpdaterState>>({});
  const [isRequesting, setRequesting] = useState(false);
  const [wasChecked, setWasChecked] = useState(false);
  const updater = desktopBridge()?.updater;
  useEffect(
    () =>
      updater?.onState((next) => {
        setState(next);
        setRequesting(false);
      }),
    [updater],
  );
  const { status = "idle" } = state;
  const isUpToDate = wasChecked && status === "idle" && !isRequesting;
  useEffect(() => {
    if (!isUpToDate) return undefined;
    const timer = setTimeout(setWasChecked, UP_TO_DATE_MS, false);
    return () => clearTimeout(timer);
  }, [isUpToDate]);
  if (!updater) return undefined;

  const phase: UpdatePhase = isUpToDate ? "up-to-date" : status;
  const isUpdateBusy = isRequesting || ["checking", "downloading", "preparing", "installing"].includes(phase);
  function requestUpdate() {
    setRequesting(true);
    setWasChecked(phase !== "downloaded" && phase !== "available");
    const step =
      phase === "downloaded" ? updater?.install() : phase === "available" ? updater?.download() : updater?.check();
    step?.catch(ignored('the updater\'s "error" state reports it')).finally(() => setRequesting(false));
  }
  return {
    showUpdateBadge: isRequesting || !["idle", "up-to-date", "checking"].includes(phase),
    item: {
      key: "update",
      label: updatePhaseLabel(phase, state),
      icon: isUpdateBusy ? <Spinner className="text-current" /> : <UpdatePhaseIcon phase={phase} />,
      isDisabled: isUpdateBusy || state.retryable === false,
      staysOpen: true,
      attention: phase === "downloaded" ? "accent" : phase === "error" ? "danger" : undefined,
      onSelect: requestUpdate,
    },
  };
}

function UpdatePhaseIcon({ phase }: { readonly phase: UpdatePhase }) {
  if (phase === "up-to-date") return <Check />;
  return phase === "available" || phase === "downloaded" ? <Download /> : <RefreshCw />;
}

/** Removes the double space that an empty version leaves in a label. */
function collapseDoubleSpace(text: string): string {
  return text.replace("  ", " ");
}
