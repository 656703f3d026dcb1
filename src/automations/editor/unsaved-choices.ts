import { isDeepEqual } from "@shared/values/deep-equal";
import { z } from "zod";
import { keepInput, readKeptInput } from "@/lib/drafts/kept-input";
import { nextWholeHour } from "@/lib/schedules/dates";
import { changedFields } from "../changed-fields";
import { type EditorForm, isExisting } from "./editor-form";
import { eventInputId, type RoutineEditorSeed } from "./editor-seed";
import { ROUTINE_CHOICES } from "./repeat";

/**
 * The choices of an event with unsaved text. The text is restored when the editor opens again, also after a reload, so
 * the schedule and the other choices must be restored too.
 */
const unsavedShape = z.object({
  /** The start of the occurrence that was edited. */
  at: z.number().optional(),
  /** The form when the editor was opened, with the unsaved text. */
  initial: z.record(z.string(), z.unknown()),
  changed: z
    .object({
      kind: z.enum(["routine", "call"]),
      date: z.string(),
      time: z.string(),
      durationMinutes: z.number(),
      repeat: z.enum(ROUTINE_CHOICES),
      cron: z.object({
        expression: z.string(),
        timeZone: z.string(),
        day: z.string(),
        month: z.string(),
        time: z.string(),
      }),
      isCronChanged: z.boolean(),
      weekdays: z.array(z.number()),
      interval: z.object({
        everyMinutes: z.number(),
        daysMode: z.enum(["every-day", "weekdays", "custom"]),
        customDays: z.array(z.number()),
        hasWindow: z.boolean(),
        start: z.string(),
        end: z.string(),
      }),
      botIds: z.array(z.string()),
      resultsThreadId: z.string().nullable(),
      rememberLastRun: z.boolean(),
      target: z.enum(["bot", "room-goal"]),
      groupId: z.string(),
      attachments: z.array(
        z.object({
          id: z.string(),
          kind: z.enum(["image", "file"]),
          name: z.string(),
          path: z.string(),
          size: z.number(),
        }),
      ),
    })
    .partial(),
});

/** The bots for which the text of a new event was typed. The quick dialog restores that text and these bots. */
const BOTS_ID = eventInputId("bots");
const botsShape = z.object({ botIds: z.array(z.string()), resultsThreadId: z.string().nullable() });

export function unsavedBots(): z.infer<typeof botsShape> | undefined {
  return readKeptInput(BOTS_ID, botsShape);
}

/** Keeps the bots of a new event. Without an argument, discards them. */
export function keepUnsavedBots(bots?: Pick<EditorForm, "botIds" | "resultsThreadId">): void {
  const kept = bots && { botIds: bots.botIds, resultsThreadId: bots.resultsThreadId ?? null };
  if (!isDeepEqual(kept, unsavedBots())) keepInput(BOTS_ID, kept);
}

/** Keeps the choices that differ from `initial`. Without a form, discards them. */
export function keepUnsavedChoices(seed: RoutineEditorSeed, initial: EditorForm, form = initial): void {
  const id = eventInputId("choices", seed);
  const changed = changedFields(initial, form);
  if (!isExisting(seed)) keepUnsavedBots(form);
  const hasChoices = Object.keys(changed).length > 0;
  if (hasChoices || readKeptInput(id, unsavedShape))
    keepInput(id, hasChoices ? { at: seed.at, initial, changed } : undefined);
}

/**
 * The start of the occurrence to edit. Unsaved choices of an existing event can only be restored for the occurrence
 * that they were made for: for example, "weekly" means its day of the week.
 */
export function occurrenceOfUnsavedChoices(seed: RoutineEditorSeed): number {
  const unsaved = isExisting(seed) ? readKeptInput(eventInputId("choices", seed), unsavedShape) : undefined;
  return unsaved?.at ?? seed.at;
}

/** Restores the choices that were not saved when the editor was last open, if `form` is for the same event. */
export function withUnsavedChoices(form: EditorForm, seed: RoutineEditorSeed): EditorForm {
  const unsaved = readKeptInput(eventInputId("choices", seed), unsavedShape);
  if (!unsaved) return form;
  const { initial, changed } = unsaved;
  // By default, a new event starts at the next whole hour, which may have changed since. Ignore the schedule in the
  // comparison.
  const { date, time, weekdays, cron } = seed.at === nextWholeHour() ? form : initial;
  // The default thread for results is known only once the bot's threads have loaded.
  const { resultsThreadId } = form;
  // The kind and the bots of a new event are chosen before this editor opens, and can differ from those of last time.
  const botIds = isExisting(seed) ? initial.botIds : form.botIds;
  if (!isDeepEqual({ ...initial, date, time, weekdays, cron, resultsThreadId, botIds }, form)) return form;
  const restored = { ...form, ...changed };
  if (isExisting(seed)) return restored;
  const isThreadChosen = "resultsThreadId" in seed || !isDeepEqual(initial.botIds, form.botIds);
  return { ...restored, kind: form.kind, botIds: form.botIds, ...(isThreadChosen && { resultsThreadId }) };
}
