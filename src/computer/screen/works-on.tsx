import { Check } from "lucide-react";
import { useState } from "react";
import { LocalAutoModeDialog } from "@/agent-requests";
import { effectiveApprovalMode } from "@/lib/approvals/approval-mode";
import { useCapabilities } from "@/lib/capabilities/use-capabilities";
import { browserEngineProblem } from "@/lib/computer/browser-engine";
import { localControlUnavailableReason } from "@/lib/computer/local-control-reason";
import { placeKey } from "@/lib/computer/place";
import { type MessageKey, translate } from "@/lib/language/translate";
import type { ComputerPlace } from "@/lib/records/computer";
import type { Configuration } from "@/lib/records/config";
import { type BotPatch, useAppStore, useDispatch } from "@/store";
import { PlaceIcon, SettingsCard, TextLink } from "@/ui";
import { classNames } from "@/ui/class-names";
import { CloudBackendChooser } from "@/ui/cloud-backend-chooser";
import type { ThreadComputer } from "../check/use-thread-computer";

const DESTINATIONS = ["auto", "cloud", "vm", "local", "browser", "off"] as const satisfies readonly ComputerPlace[];

/** Chooses where the bot works, for all its threads that have no place of their own. */
export function WorksOn({ thread }: { readonly thread: ThreadComputer }) {
  const { bot, backend, gates } = thread;
  const dispatch = useDispatch();
  const problems = useDestinationProblems(thread);
  const [isAskingAboutAuto, setAskingAboutAuto] = useState(false);
  const current = bot.computer ?? "auto";
  const pinned = bot.tasks.find(({ threadId }) => threadId === bot.threadId)?.surface;

  function save(patch: BotPatch) {
    dispatch({ type: "updateBot", botId: bot.id, patch });
  }
  function choose(place: ComputerPlace) {
    if (place === current) return;
    if (place === "local" && effectiveApprovalMode(bot) === "auto") setAskingAboutAuto(true);
    else if (place === "browser") save({ computer: place, browser: true });
    else save({ computer: place === "auto" ? null : place });
  }

  return (
    <SettingsCard title={translate("computer.worksOn")} subtitle={translate("computer.worksOnHint")}>
      {/* biome-ignore lint/a11y/useSemanticElements: these are toggle buttons, not form fields */}
      <div role="group" aria-label={translate("computer.destinationAria")} className="grid grid-cols-2 gap-1.5">
        {DESTINATIONS.map((place) => {
          const isChosen = place === current;
          const problem = problems[place];
          return (
            <button
              key={place}
              type="button"
              aria-pressed={isChosen}
              disabled={problem !== undefined}
              title={problem ?? (place === "browser" ? translate("computer.browserOnlyTitle") : undefined)}
              className={classNames(
                "flex min-w-0 items-start gap-2 rounded-md px-2.5 py-2 text-start transition-colors enabled:hover:bg-raised disabled:opacity-45",
                isChosen ? "bg-raised" : "inset-ring inset-ring-hairline",
              )}
              onClick={() => choose(place)}
            >
              <span className="mt-0.5 text-ink-secondary">{isChosen ? <Check /> : <PlaceIcon place={place} />}</span>
              <span className="min-w-0">
                <span className="block font-medium">{translate(`vm.dest.${place}`)}</span>
                <span className="block text-ink-secondary text-sm">
                  {translate(problem === undefined ? `computer.dest.${place}Desc` : "computer.unavailableHere")}
                </span>
              </span>
            </button>
          );
        })}
      </div>
      <div className="mt-3 flex flex-col gap-2 text-ink-secondary text-sm">
        {pinned && <p>{translate("place.pinnedNote", { place: translate(placeKey(pinned)) })}</p>}
        {current === "cloud" ? (
          <CloudBackendChooser
            compact
            value={backend}
            vpsSupported={gates.vps}
            onChange={(cloudBackend) => cloudBackend !== backend && save({ cloudBackend })}
          />
        ) : (
          <p aria-live="polite">{translate(hintOf(current, thread))}</p>
        )}
        {current === "vm" && (
          <p>
            <TextLink onClick={() => dispatch({ type: "toggleAppSettings", open: true, section: "computer" })}>
              {translate("computer.vmSettingsLink")}
            </TextLink>
          </p>
        )}
      </div>
      {isAskingAboutAuto && (
        <LocalAutoModeDialog
          onCancel={() => setAskingAboutAuto(false)}
          onConfirm={() => {
            setAskingAboutAuto(false);
            save({ computer: "local", acknowledgeLocalAuto: true });
          }}
        />
      )}
    </SettingsCard>
  );
}

/** Why a destination cannot be chosen, by destination. */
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

function hintOf(place: Exclude<ComputerPlace, "cloud">, { bot, backend, isLocalSelectable, isLinux }: ThreadComputer) {
  if (place !== "auto") return `computer.hint.${place}` satisfies MessageKey;
  if (backend === "vps" && bot.autoStartVps) return "computer.hint.vpsAuto";
  return isLocalSelectable && !isLinux ? "computer.hint.autoLocal" : "computer.hint.autoCloud";
}
