import { X } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { z } from "zod";
import { translate } from "@/lib/language/translate";
import { hasMadeGoal, hasMadeRoutine } from "@/lib/onboarding/made-by-user";
import { standingResponsibilities } from "@/lib/soul/standing-responsibilities";
import { readStored, writeStored } from "@/lib/storage/stored";
import { useStoredSwitch } from "@/lib/storage/stored-switch";
import { type AppState, useAppStore } from "@/store";
import { IconButton } from "@/ui";
import { dueNudge, type Progress } from "./due-nudge";

const DISMISSED_KEY = "orvanebot.nudges.v1";

const dismissedSchema = z.array(z.unknown()).transform((ids) => ids.filter((id) => typeof id === "string"));

/** How long a milestone is shown. A tip stays until the user dismisses it. */
const MILESTONE_MS = 20_000;

/** Congratulates the user on a milestone, or shows the tip of the day. */
export function GentleNudge() {
  const madeGoal = useStoredSwitch(hasMadeGoal);
  const madeRoutine = useStoredSwitch(hasMadeRoutine);
  const progress = useAppStore((state) => progressOf(state, { madeGoal, madeRoutine }));
  const [dismissed, setDismissed] = useState(() => readStored(DISMISSED_KEY, dismissedSchema, []));
  const nudge = dueNudge(progress, dismissed);
  const dismiss = () => {
    if (!nudge) return;
    const ids = [...new Set([...readStored(DISMISSED_KEY, dismissedSchema, []), ...dismissed, nudge.id])];
    writeStored(DISMISSED_KEY, ids);
    setDismissed(ids);
  };
  const milestoneId = nudge?.label === "nudges.label.nice" ? nudge.id : undefined;
  const dismissLater = useEffectEvent(dismiss);
  useEffect(() => {
    if (!milestoneId) return undefined;
    const timer = setTimeout(dismissLater, MILESTONE_MS);
    return () => clearTimeout(timer);
  }, [milestoneId]);
  if (!nudge) return null;
  return (
    <div
      role="status"
      className="m-2.5 flex items-start gap-2 rounded-lg bg-card py-2.5 pr-2 pl-3.5 shadow-md transition-[opacity,translate] duration-fold starting:translate-y-2 starting:opacity-0"
    >
      <p className="min-w-0 flex-1">
        <b className="block font-medium text-accent-text text-sm">{translate(nudge.label)}</b>
        {translate(nudge.text)}
      </p>
      <IconButton icon={<X />} label={translate("nudges.dismiss")} hint={translate("nudges.gotIt")} onClick={dismiss} />
    </div>
  );
}

interface Made {
  readonly madeGoal: boolean;
  readonly madeRoutine: boolean;
}

function progressOf({ bots, routines, config }: AppState, { madeGoal, madeRoutine }: Made): Progress {
  const visible = bots.filter(({ hidden }) => !hidden);
  const recurring = routines.filter(({ enabled, schedule }) => enabled && schedule.type !== "once");
  return {
    goals: madeGoal ? visible.flatMap(({ soul }) => standingResponsibilities(soul)).length : 0,
    routines: madeRoutine ? recurring.filter(({ botId }) => visible.some(({ id }) => id === botId)).length : 0,
    threads: visible.flatMap(({ tasks }) => tasks).filter(({ ownership }) => ownership === undefined).length,
    bots: visible.length,
    welcomedAt: config?.onboarding.completedAt,
  };
}
