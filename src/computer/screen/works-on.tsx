import { Check } from "lucide-react";
import { placeKey } from "@/lib/computer/place";
import { type MessageKey, translate } from "@/lib/language/translate";
import type { ComputerPlace } from "@/lib/records/computer";
import { useDispatch } from "@/store";
import { PlaceIcon, SettingsCard, TextLink } from "@/ui";
import { classNames } from "@/ui/class-names";
import { CloudBackendChooser } from "@/ui/cloud-backend-chooser";
import type { ThreadComputer } from "../check/use-thread-computer";
import { DESTINATIONS, useDestination } from "./use-destination";

/** Chooses where the bot works. The choice applies to all of its threads for which no other place was chosen. */
export function WorksOn({ thread }: { readonly thread: ThreadComputer }) {
  const { bot, backend, gates } = thread;
  const dispatch = useDispatch();
  const { current, problems, choose, save, warning } = useDestination(thread);
  const pinned = bot.tasks.find(({ threadId }) => threadId === bot.threadId)?.surface;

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
          <p aria-live="polite">{translate(placeHintKey(current, thread))}</p>
        )}
        {current === "vm" && (
          <p>
            <TextLink onClick={() => dispatch({ type: "toggleAppSettings", open: true, section: "computer" })}>
              {translate("computer.vmSettingsLink")}
            </TextLink>
          </p>
        )}
      </div>
      {warning}
    </SettingsCard>
  );
}

function placeHintKey(
  place: Exclude<ComputerPlace, "cloud">,
  { bot, backend, isLocalSelectable, isLinux }: ThreadComputer,
) {
  if (place !== "auto") return `computer.hint.${place}` satisfies MessageKey;
  if (backend === "vps" && bot.autoStartVps) return "computer.hint.vpsAuto";
  return isLocalSelectable && !isLinux ? "computer.hint.autoLocal" : "computer.hint.autoCloud";
}
