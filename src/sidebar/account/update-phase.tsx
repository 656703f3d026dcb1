import type { UpdaterState } from "@shared/bridge";
import { Check, Download, RefreshCw } from "lucide-react";
import { useEffect, useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { Spinner } from "@/ui";
import type { SidebarMenuItem } from "../footer/sidebar-popover-menu";

/** How long "You're up to date" stands after the person has looked. */
const UP_TO_DATE_MS = 3000;

export type UpdatePhase = UpdaterState["status"] | "up-to-date";

export function updateLabel(phase: UpdatePhase, { version = "", percent, message }: Partial<UpdaterState>): string {
  switch (phase) {
    case "available":
      return withoutGap(translate("sidebar.update.available", { version }));
    case "downloading":
      return percent === undefined
        ? translate("sidebar.update.startingDownload")
        : translate("sidebar.update.downloading", { percent: Math.round(percent) });
    case "downloaded":
      return withoutGap(translate("sidebar.update.ready", { version }));
    case "installing":
      return message || translate("sidebar.update.installing");
    case "checking":
      return translate("sidebar.update.checking");
    case "error":
      return message?.trim() || translate("sidebar.update.failed");
    case "up-to-date":
      return translate("sidebar.update.upToDate");
    case "idle":
      return translate("sidebar.update.check");
  }
}

export interface UpdateEntry {
  readonly item: SidebarMenuItem;
  /** Something about the update wants to be seen without opening the menu. */
  readonly isNews: boolean;
}

/** The app's own update, as a menu offers it; nothing where the window cannot update itself. */
export function useUpdateEntry(): UpdateEntry | undefined {
  const [state, setState] = useState<Partial<UpdaterState>>({});
  const [isAsking, setAsking] = useState(false);
  const [wasAsked, setWasAsked] = useState(false);
  const updater = desktopBridge()?.updater;
  useEffect(
    () =>
      updater?.onState((next) => {
        setState(next);
        setAsking(false);
      }),
    [updater],
  );
  const { status = "idle" } = state;
  const isUpToDate = wasAsked && status === "idle" && !isAsking;
  useEffect(() => {
    if (!isUpToDate) return undefined;
    const timer = setTimeout(setWasAsked, UP_TO_DATE_MS, false);
    return () => clearTimeout(timer);
  }, [isUpToDate]);
  if (!updater) return undefined;

  const phase: UpdatePhase = isUpToDate ? "up-to-date" : status;
  const isBusy = isAsking || phase === "checking" || phase === "downloading" || phase === "installing";
  function choose() {
    setAsking(true);
    setWasAsked(phase !== "downloaded" && phase !== "available");
    const step =
      phase === "downloaded" ? updater?.install() : phase === "available" ? updater?.download() : updater?.check();
    // What went wrong comes as a state.
    step?.catch(() => {}).finally(() => setAsking(false));
  }
  return {
    isNews: isAsking || !["idle", "up-to-date", "checking"].includes(phase),
    item: {
      key: "update",
      label: updateLabel(phase, state),
      icon: isBusy ? <Spinner className="text-current" /> : <PhaseIcon phase={phase} />,
      isDisabled: isBusy,
      staysOpen: true,
      attention: phase === "downloaded" ? "accent" : phase === "error" ? "danger" : undefined,
      onSelect: choose,
    },
  };
}

function PhaseIcon({ phase }: { readonly phase: UpdatePhase }) {
  if (phase === "up-to-date") return <Check />;
  return phase === "available" || phase === "downloaded" ? <Download /> : <RefreshCw />;
}

/** Where the version is not known. */
function withoutGap(text: string): string {
  return text.replace("  ", " ");
}
