import { type ReactNode, useState } from "react";
import { LocalAutoModeDialog } from "@/agent-requests";
import { effectiveApprovalMode } from "@/lib/approvals/approval-mode";
import { useCapabilities } from "@/lib/capabilities/use-capabilities";
import { browserEngineProblem } from "@/lib/computer/browser-engine";
import { localControlUnavailableReason } from "@/lib/computer/local-control-reason";
import { translate } from "@/lib/language/translate";
import type { ComputerPlace } from "@/lib/records/computer";
import type { Configuration } from "@/lib/records/config";
import { type BotPatch, useAppStore, useDispatch } from "@/store";
import type { ThreadComputer } from "../check/use-thread-computer";

export const DESTINATIONS = [
  "auto",
  "cloud",
  "vm",
  "local",
  "browser",
  "off",
] as const satisfies readonly ComputerPlace[];

export interface Destination {
  readonly current: ComputerPlace;
  /** The reasons why destinations cannot be chosen, by destination. */
  readonly problems: Readonly<Partial<Record<ComputerPlace, string>>>;
  choose(place: ComputerPlace): void;
  save(patch: BotPatch): void;
  /** The confirmation that some choices need. Render it beside the choices. */
  readonly warning: ReactNode;
}

/** The choice of where a bot works. It applies to all of the bot's threads for which no other place was chosen. */
export function useDestination(thread: ThreadComputer): Destination {
  const { bot } = thread;
  const dispatch = useDispatch();
  const problems = useDestinationProblems(thread);
  const [isAskingAboutAuto, setAskingAboutAuto] = useState(false);
  const current = bot.computer ?? "auto";

  function saveDestination(patch: BotPatch) {
    dispatch({ type: "updateBot", botId: bot.id, patch });
  }
  function chooseDestination(place: ComputerPlace) {
    if (place === current) return;
    if (place === "local" && effectiveApprovalMode(bot) === "auto") setAskingAboutAuto(true);
    else if (place === "browser") saveDestination({ computer: place, browser: true });
    else saveDestination({ computer: place === "auto" ? null : place });
  }
  const warning = isAskingAboutAuto && (
    <LocalAutoModeDialog
      onCancel={() => setAskingAboutAuto(false)}
      onConfirm={() => {
        setAskingAboutAuto(false);
        saveDestination({ computer: "local", acknowledgeLocalAuto: true });
      }}
    />
  );
  return { current, problems, choose: chooseDestination, save: saveDestination, warning };
}

function useDestinationProblems(thread: ThreadComputer): Readonly<Partial<Record<ComputerPlace, string>>> {
  const { gates, backend, isLocalSelectable } = thread;
  const { capabilities } = useCapabilities();
  const config = useAppStore((state) => state.config);
  const localProblem = () =>
    localControlUnavailableReason({ capabilities, providerSupportsLocal: gates.local }) ??
    translate("computer.unavailableLocal");
  return {
    cloud: gates[backend] ? undefined : translate("computer.unavailableCloud"),
    vm: gates.vm ? undefined : translate("computer.unavailableVm"),
    local: isLocalSelectable ? undefined : localProblem(),
    browser: browserProblem(config, gates.browser),
  };
}

function browserProblem(config: Configuration | null, isSupported: boolean): string | undefined {
  const problem = browserEngineProblem(config?.browserEngine);
  if (problem) return problem;
  if (!config?.features.browser) return translate("computer.err.browserOff");
  return isSupported ? undefined : translate("computer.err.browserEngine");
}
