import { Cloud, Monitor } from "lucide-react";
import { Suspense, useEffect, useId, useState } from "react";
import { z } from "zod";
import { useKeptEdit, useKeptInput } from "@/lib/drafts/kept-input";
import { translate } from "@/lib/language/translate";
import { lazy } from "@/lib/language/use-language";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import { hasMadeRoutine } from "@/lib/onboarding/made-by-user";
import type { Bot } from "@/lib/records/bot";
import type { Routine, RunPlace } from "@/lib/records/routine";
import { localDateValue, localTimeValue } from "@/lib/schedules/dates";
import { computerOfRuns } from "@/lib/schedules/results-thread";
import { useAppStore, useDispatch } from "@/store";
import { Button, Plate, TextArea, TextField } from "@/ui";
import type { CalendarCall } from "../calendar/calendar-item";
import { changedFields } from "../changed-fields";
import { EventDialog } from "../event-dialog";
import { BotPicker } from "./bot-picker";
import { CreateFirstBot } from "./create-first-bot";
import {
  cronResultOf,
  type EditorContext,
  type EditorForm,
  initialForm,
  isComplete,
  isExisting,
  isPastEvent,
  plainScheduleOf,
  runsBeforeChosenDate,
  scheduleOf,
  withBots,
} from "./editor-form";
import { eventInputId, type RoutineEditorSeed } from "./editor-seed";
import { EventKindControl } from "./event-kind-control";
import { NextRunsPreview } from "./next-runs-preview";
import { PastTime } from "./past-time";
import { isPlainChoice } from "./repeat";
import { ResultsThreadPicker } from "./results-thread-picker";
import { ScheduleFields } from "./schedule-fields";
import { keepUnsavedChoices, occurrenceOfUnsavedChoices, withUnsavedChoices } from "./unsaved-choices";

const CallGuests = lazy(async () => ({ default: (await import("./call-fields")).CallGuests }));
const CallAttachments = lazy(async () => ({ default: (await import("./call-fields")).CallAttachments }));
const GoalFields = lazy(async () => ({ default: (await import("./goal-fields")).GoalFields }));

export interface RoutineEditorProps {
  readonly seed: RoutineEditorSeed;
  /** The bots from which the user can choose. */
  readonly bots: readonly Bot[];
  /** If set, the routine belongs to this bot, and the user cannot choose another. */
  readonly lockedBotId?: string;
  readonly defaultRunOn?: RunPlace;
  /** Hides the choice between a routine and a call. */
  readonly routinesOnly?: boolean;
  readonly onClose: () => void;
  readonly onSavedRoutine?: (routine: Routine) => void;
  readonly onSavedCall: (call: CalendarCall) => void;
}

/** Creates or edits a routine, or a call of several bots. */
export function RoutineEditor({
  onClose,
  onSavedRoutine,
  onSavedCall,
  routinesOnly = false,
  ...given
}: RoutineEditorProps) {
  const { bots, lockedBotId } = given;
  const [at] = useState(() => occurrenceOfUnsavedChoices(given.seed));
  const seed = { ...given.seed, at };
  const [openedAt] = useState(Date.now);
  const context: EditorContext = { ...given, seed, routinesOnly, openedAt };
  const [initial] = useState(() => initialForm(context));
  const title = useKeptInput(eventInputId("title", seed), initial.title, z.string());
  const instructions = useKeptEdit(eventInputId("instructions", seed), initial.instructions);
  const text = { title: title.value, instructions: instructions.value };
  const [fields, setForm] = useState(() => withUnsavedChoices({ ...initial, ...text }, seed));
  const form: EditorForm = { ...fields, ...text };
  const [isUploading, setUploading] = useState(false);
  const dispatch = useDispatch();
  const saving = useAction({ title: form.title.trim() });
  const formId = useId();

  const { kind, botIds, target, groupId } = form;
  const isCall = kind === "call";
  const isGoal = !isCall && target === "room-goal";
  const isEdit = isExisting(seed);
  const hasUnsavedText = title.isChanged || instructions.isChanged;
  const hasText = isEdit ? hasUnsavedText : Boolean(text.title || text.instructions);
  useEffect(() => keepUnsavedChoices(seed, { ...initial, ...text }, hasText ? form : undefined));
  const cron = cronResultOf(form, context);
  const canLead = useAppStore(({ groups }) =>
    groups.some(({ id, memberIds }) => id === groupId && memberIds.includes(botIds[0] ?? "")),
  );
  const hasBots = Boolean(botIds[0]) && (!lockedBotId || botIds[0] === lockedBotId) && (!isGoal || canLead);
  const isPast = isPastEvent(form, seed);
  const { resultsThreadId = seed.routine?.resultsThreadId } = form;
  const isInCloud =
    isGoal ||
    !computerOfRuns(
      bots.find(({ id }) => id === botIds[0]),
      resultsThreadId,
    );
  const canSave = !isPast && hasBots && !isUploading && isComplete(form, cron);

  const updateForm = (patch: Partial<EditorForm>) => setForm((current) => ({ ...current, ...patch }));
  const changeBots = (ids: readonly string[]) => setForm((current) => withBots(current, ids, bots));

  function changeKind(chosen: EditorForm["kind"]) {
    if (chosen === "routine") changeBots(botIds.slice(0, 1));
    const repeat = chosen === "call" && !isPlainChoice(form.repeat) ? "none" : form.repeat;
    updateForm({ kind: chosen, repeat });
  }

  async function saveEvent(attemptId: string) {
    if (isCall) onSavedCall(await saveCall(form, seed, attemptId));
    else {
      const schedule = scheduleOf(form, context, cron);
      await instructions.save(async (promptBefore) => {
        const routine = await saveRoutine(form, seed, { schedule, promptBefore, attemptId });
        dispatch({ type: "routinePatched", routine });
        onSavedRoutine?.(routine);
      });
      if (!seed.routine) hasMadeRoutine.set(true);
    }
    discardInput();
  }
  function discardInput() {
    title.discard();
    instructions.discard();
    setForm(initial);
    keepUnsavedChoices(seed, initial); // the effect does not run again if the editor closes at once
  }
  function cancel() {
    discardInput();
    onClose();
  }

  return (
    <EventDialog
      label={translate(isEdit ? "routines.event.editCalendar" : "routines.event.createCalendar")}
      title={translate(isEdit ? "routines.event.edit" : "routines.event.new")}
      className="max-w-190"
      onClose={onClose}
      isCloseDisabled={saving.isRunning}
      error={saving.error}
      footer={
        <>
          {/* Text that was typed earlier comes back when the editor opens again, and must not look saved. */}
          {isEdit && hasUnsavedText && (
            <p role="status" className="min-w-0 text-sm text-warning">
              {translate("deployments.unsaved")}
            </p>
          )}
          <Button size="large" className="ml-auto" disabled={saving.isRunning} onClick={cancel}>
            {translate("common.cancel")}
          </Button>
          <Button
            type="submit"
            form={formId}
            variant="accent"
            size="large"
            busy={saving.isRunning || isUploading}
            disabled={!canSave && !isUploading}
          >
            {isUploading ? "Attaching…" : saveLabel(isEdit, isCall, isGoal)}
          </Button>
        </>
      }
    >
      <form
        id={formId}
        noValidate
        className="flex flex-col gap-5"
        onSubmit={(event) => {
          event.preventDefault();
          if (canSave) void saving.run(saveEvent, onClose);
        }}
      >
        {!routinesOnly && !isEdit && !lockedBotId && <EventKindControl value={kind} onChange={changeKind} />}
        <TextField
          className="h-10! text-lg"
          label={isCall ? "Add call title" : translate("routines.event.title")}
          placeholder={isCall ? "Add call title" : translate("routines.event.title")}
          autoFocus
          readOnly={saving.isRunning} // the dialog closes afterwards, so text that is typed meanwhile would be lost
          value={form.title}
          onChange={({ target: field }) => title.change(field.value)}
        />
        {!isCall && !lockedBotId && <RoutineType isBotTask={!isGoal} onChoose={() => updateForm(BOT_TASK)} />}
        <ScheduleFields form={form} seed={seed} cron={cron} isInCloud={isInCloud} onChange={updateForm} />
        <NextRunsPreview
          runs={runsBeforeChosenDate(form, context)}
          timeZone={Intl.DateTimeFormat().resolvedOptions().timeZone}
        />
        {isPast && <PastTime onChange={(at) => updateForm({ date: localDateValue(at), time: localTimeValue(at) })} />}

        {bots.length === 0 && <CreateFirstBot hint={translate("routines.event.needsBot")} onCreate={onClose} />}
        <Suspense fallback={null}>
          {isGoal && <GoalFields form={form} onChange={(group, ids) => updateForm({ groupId: group, botIds: ids })} />}
          {isCall && bots.length > 0 && <CallGuests bots={bots} selected={botIds} onChange={changeBots} />}
        </Suspense>
        {!isCall && !isGoal && bots.length > 0 && (
          <AssignedBot seed={seed} bots={bots} botIds={botIds} isLocked={Boolean(lockedBotId)} onChange={changeBots} />
        )}
        {!isCall && !isGoal && <Results form={form} bots={bots} isEdit={isEdit} onChange={updateForm} />}

        <TextArea
          label={instructionsHint(isCall, isGoal)}
          placeholder={instructionsHint(isCall, isGoal)}
          rows={5}
          resizable
          readOnly={saving.isRunning}
          value={form.instructions}
          onChange={({ target: field }) => instructions.change(field.value)}
        />
        {isCall ? (
          <Suspense fallback={null}>
            <CallAttachments
              attachments={form.attachments}
              isShared={botIds.length > 1}
              onChange={(edit) => setForm((current) => ({ ...current, attachments: edit(current.attachments) }))}
              onUploading={setUploading}
            />
          </Suspense>
        ) : (
          isInCloud && <RunLocation isGoal={isGoal} />
        )}
      </form>
    </EventDialog>
  );
}

const BOT_TASK = { target: "bot", groupId: "" } as const;

function saveLabel(isEdit: boolean, isCall: boolean, isGoal: boolean): string {
  if (isEdit) return translate("common.save");
  if (isCall) return "Schedule call";
  return isGoal ? "Schedule team goal" : translate("routines.event.schedule");
}

function instructionsHint(isCall: boolean, isGoal: boolean): string {
  if (isCall) return "Add description or agenda";
  return isGoal ? "What should the team accomplish?" : translate("routines.event.instructions");
}

function RoutineType({ isBotTask, onChoose }: { readonly isBotTask: boolean; readonly onChoose: () => void }) {
  return (
    <fieldset>
      <legend className="mb-1.5 font-medium">{translate("routines.event.type")}</legend>
      <button
        type="button"
        aria-pressed={isBotTask}
        className="w-full rounded-lg border px-3 py-2 text-start transition-colors hover:bg-raised aria-pressed:border-accent-border aria-pressed:bg-accent-tint"
        onClick={onChoose}
      >
        <span className="block font-medium">{translate("routines.event.botTask")}</span>
        <span className="block text-ink-secondary text-sm">{translate("routines.event.botTaskHint")}</span>
      </button>
    </fieldset>
  );
}

interface AssignedBotProps {
  readonly seed: RoutineEditorSeed;
  readonly bots: readonly Bot[];
  readonly botIds: readonly string[];
  readonly isLocked: boolean;
  readonly onChange: (botIds: readonly string[]) => void;
}

/** The bot of an existing routine cannot be changed, because the routine is stored with its bot. */
function AssignedBot({ seed: { routine }, bots, botIds, isLocked, onChange }: AssignedBotProps) {
  return (
    <fieldset>
      <legend className="mb-1.5 font-medium">{translate("routines.event.assign")}</legend>
      <BotPicker
        bots={routine ? bots.filter(({ id }) => id === routine.botId) : bots}
        selected={botIds}
        locked={isLocked || Boolean(routine)}
        onChange={onChange}
      />
      <p className="mt-1.5 text-ink-secondary text-sm">{translate("routines.event.assignHint")}</p>
    </fieldset>
  );
}

interface ResultsProps {
  readonly form: EditorForm;
  readonly bots: readonly Bot[];
  readonly isEdit: boolean;
  readonly onChange: (patch: Partial<EditorForm>) => void;
}

function Results({ form: { botIds, resultsThreadId, rememberLastRun }, bots, isEdit, onChange }: ResultsProps) {
  const helpId = useId();
  return (
    <>
      <ResultsThreadPicker
        bot={bots.find(({ id }) => id === botIds[0])}
        value={resultsThreadId}
        allowCurrent={isEdit}
        onChange={(threadId) => onChange({ resultsThreadId: threadId })}
      />
      {typeof resultsThreadId !== "string" && (
        <div>
          <label className="flex w-fit items-center gap-2 font-medium">
            <input
              type="checkbox"
              className="size-4 accent-accent"
              aria-describedby={helpId}
              checked={rememberLastRun}
              onChange={({ target }) => onChange({ rememberLastRun: target.checked })}
            />
            {translate("routines.rememberLastRun.label")}
          </label>
          <p id={helpId} className="mt-0.5 ml-6 text-ink-secondary text-sm">
            {translate("routines.rememberLastRun.help")}
          </p>
        </div>
      )}
    </>
  );
}

function RunLocation({ isGoal }: { readonly isGoal: boolean }) {
  const [icon, title, detail] = isGoal
    ? [
        <Monitor key="icon" />,
        "Runs on this computer",
        "Orvane Zoravar keeps the group and its member hand-offs together for the full goal.",
      ]
    : [<Cloud key="icon" />, translate("schedule.cloud"), translate("schedule.cloudDetail")];
  return (
    <div className="flex items-start gap-3 rounded-lg bg-inset px-3 py-2.5">
      <Plate size="medium">{icon}</Plate>
      <div className="min-w-0">
        <p className="font-medium">{title}</p>
        <p className="text-ink-secondary text-sm">{detail}</p>
      </div>
    </div>
  );
}

async function saveRoutine(
  form: EditorForm,
  { routine }: RoutineEditorSeed,
  {
    schedule,
    promptBefore,
    attemptId,
  }: { readonly schedule: Routine["schedule"]; readonly promptBefore?: string; readonly attemptId: string },
) {
  const { title, instructions, target, botIds, groupId, runOn, durationMinutes } = form;
  const isGoal = target === "room-goal";
  const json = {
    name: title,
    prompt: instructions,
    target,
    botId: botIds[0] ?? "",
    groupId: isGoal ? groupId : null,
    runOn: isGoal ? "nibb" : runOn,
    schedule,
    durationMinutes,
    // JSON drops an undefined thread id, which keeps the current destination.
    ...(!isGoal && { resultsThreadId: form.resultsThreadId, rememberLastRun: form.rememberLastRun }),
  };
  if (!routine) {
    const request = { method: "POST", json: { ...json, enabled: true }, attemptId };
    return (await fetchLocalApi<{ routine: Routine }>("/api/routines", request)).routine;
  }
  const request = { method: "PATCH", json: { ...changedFields(routine, json), promptBefore } };
  const path = `/api/routines/${encodeURIComponent(routine.id)}`;
  return (await fetchLocalApi<{ routine: Routine }>(path, request)).routine;
}

async function saveCall(form: EditorForm, seed: RoutineEditorSeed, attemptId: string): Promise<CalendarCall> {
  const { title, instructions, botIds, durationMinutes, attachments } = form;
  const schedule = plainScheduleOf(form, seed);
  const json = { name: title, description: instructions, botIds, schedule, durationMinutes, attachments };
  const path = seed.call ? `/api/calendar-calls/${encodeURIComponent(seed.call.id)}` : "/api/calendar-calls";
  const request = { method: seed.call ? "PATCH" : "POST", json, attemptId };
  const { call } = await fetchLocalApi<{ call: CalendarCall }>(path, request);
  return call;
}
