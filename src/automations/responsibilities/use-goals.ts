import { reasonOf } from "@shared/errors/reason";
import { useState } from "react";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { Bot } from "@/lib/records/bot";
import type { Routine } from "@/lib/records/routine";
import { type CheckInChannel, checkInPrompt, checkInTitle, defaultCheckInSchedule } from "@/lib/routines/check-ins";
import { defaultResultsThread } from "@/lib/schedules/results-thread";
import { editSoul } from "@/lib/soul/edit-soul";
import { setStandingResponsibilities, standingResponsibilities } from "@/lib/soul/standing-responsibilities";
import { useDispatch, useStore } from "@/store";
import type { CheckInChoice } from "./goal-suggestions";

/** The running operation: adding a goal, or removing the named one. */
type Operation = { readonly kind: "add" } | { readonly kind: "remove"; readonly goal: string };

/** A bot's standing goals. One operation runs at a time. */
export function useGoals(bot: Bot) {
  const goals = standingResponsibilities(bot.soul);
  const dispatch = useDispatch();
  const { flushBotPatches } = useStore();
  const [operation, setOperation] = useState<Operation>();
  const [error, setError] = useState("");

  /** Returns whether everything succeeded. */
  async function perform(running: Operation, work: () => Promise<void>): Promise<boolean> {
    if (operation) return false;
    setOperation(running);
    setError("");
    try {
      await work();
      return true;
    } catch (failure) {
      setError(reasonOf(failure));
      return false;
    } finally {
      setOperation(undefined);
    }
  }

  async function saveGoals(change: (goals: readonly string[]) => readonly string[]) {
    await flushBotPatches(bot.id); // instructions that were just typed in the bot settings
    const saved = await editSoul(bot.id, (soul) =>
      setStandingResponsibilities(soul, change(standingResponsibilities(soul))),
    );
    dispatch({ type: "botPatched", bot: saved });
  }

  /** The goal stays saved if its check-in cannot be created. */
  function add(text: string, checkIn: CheckInChoice, channel: CheckInChannel): Promise<boolean> {
    const goal = text.replace(/\s+/g, " ").trim();
    if (!goal || goals.includes(goal)) return Promise.resolve(false);
    return perform({ kind: "add" }, async () => {
      await saveGoals((known) => [...known.filter((other) => other !== goal), goal]);
      if (checkIn === "none") return;
      const json = {
        botId: bot.id,
        name: checkInTitle(goal),
        prompt: checkInPrompt(goal, channel),
        schedule: defaultCheckInSchedule(checkIn),
        enabled: true,
        resultsThreadId: defaultResultsThread(bot),
      };
      const { routine } = await fetchLocalApi<{ routine: Routine }>("/api/routines", { method: "POST", json });
      dispatch({ type: "routinePatched", routine });
    });
  }

  function remove(goal: string, checkIn: Routine | undefined): Promise<boolean> {
    return perform({ kind: "remove", goal }, async () => {
      await saveGoals((known) => known.filter((other) => other !== goal));
      if (!checkIn) return;
      await fetchLocalApi(`/api/routines/${encodeURIComponent(checkIn.id)}`, { method: "DELETE" });
      dispatch({ type: "routineDeleted", routineId: checkIn.id });
    });
  }

  return { goals, operation, error, add, remove };
}
