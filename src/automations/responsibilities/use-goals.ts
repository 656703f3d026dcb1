import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import { useNamedAction } from "@/lib/local-api/use-named-action";
import { hasMadeGoal } from "@/lib/onboarding/made-by-user";
import type { Bot } from "@/lib/records/bot";
import type { Routine } from "@/lib/records/routine";
import {
  type CheckInChannel,
  checkInPrompt,
  checkInTitle,
  defaultCheckInSchedule,
  isCheckInFor,
} from "@/lib/routines/check-ins";
import { defaultResultsThread } from "@/lib/schedules/results-thread";
import { editSoul } from "@/lib/soul/edit-soul";
import { setStandingResponsibilities, standingResponsibilities } from "@/lib/soul/standing-responsibilities";
import { useDispatch, useStore } from "@/store";
import type { CheckInChoice } from "./goal-suggestions";

/** A bot's standing goals. `routines` are the bot's, which include the goals' check-ins. */
export function useGoals(bot: Bot, routines: readonly Routine[]) {
  const goals = standingResponsibilities(bot.soul);
  const dispatch = useDispatch();
  const { flushBotPatches, refreshRoutines } = useStore();
  const title = `${bot.name} · ${translate("responsibilities.goals.title")}`;
  const adding = useAction({ key: `add a goal to ${bot.id}`, title });
  const removing = useNamedAction({ title });

  async function saveGoals(change: (goals: readonly string[]) => readonly string[]) {
    await flushBotPatches(bot.id); // saves instructions that were just typed in the bot settings
    const saved = await editSoul(bot.id, (soul) =>
      setStandingResponsibilities(soul, change(standingResponsibilities(soul))),
    );
    dispatch({ type: "botPatched", bot: saved });
    refreshRoutines(); // `saved` may contain goals that were added elsewhere, with their check-ins
  }

  /** The goal stays saved if its check-in cannot be created; trying again then only creates the check-in. */
  function addGoal(text: string, checkIn: CheckInChoice, channel: CheckInChannel, onAdded: () => void): void {
    const goal = text.replace(/\s+/g, " ").trim();
    const isKnown = goals.includes(goal);
    const lacksCheckIn = checkIn !== "none" && !routines.some((routine) => isCheckInFor(routine, goal));
    if (!goal) return;
    void adding.run(async (attemptId) => {
      if (!isKnown) await saveGoals((known) => [...known.filter((other) => other !== goal), goal]);
      if (lacksCheckIn) {
        const json = {
          botId: bot.id,
          name: checkInTitle(goal),
          prompt: checkInPrompt(goal, channel),
          schedule: defaultCheckInSchedule(checkIn),
          enabled: true,
          resultsThreadId: defaultResultsThread(bot),
        };
        const request = { method: "POST", json, attemptId };
        const { routine } = await fetchLocalApi<{ routine: Routine }>("/api/routines", request);
        dispatch({ type: "routinePatched", routine });
      }
      hasMadeGoal.set(true);
      onAdded();
    });
  }

  function removeGoal(goal: string, checkIn: Routine | undefined): void {
    void removing.run(goal, async () => {
      if (checkIn) {
        await fetchLocalApi(`/api/routines/${encodeURIComponent(checkIn.id)}`, { method: "DELETE" });
        dispatch({ type: "routineDeleted", routineId: checkIn.id });
      }
      await saveGoals((known) => known.filter((other) => other !== goal));
    });
  }

  return {
    goals,
    isAdding: adding.isRunning,
    /** The goal that is being removed. */
    removing: removing.running,
    error: adding.error || removing.error,
    add: addGoal,
    remove: removeGoal,
  };
}
