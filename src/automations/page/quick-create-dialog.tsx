import { CalendarClock } from "lucide-react";
import { type RefObject, Suspense, useEffect, useEffectEvent, useId, useLayoutEffect, useRef, useState } from "react";
import { z } from "zod";
import { useKeptEdit, useKeptInput } from "@/lib/drafts/kept-input";
import { translate } from "@/lib/language/translate";
import { lazy } from "@/lib/language/use-language";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import { hasMadeRoutine } from "@/lib/onboarding/made-by-user";
import type { Bot } from "@/lib/records/bot";
import type { Routine } from "@/lib/records/routine";
import { DEFAULT_EVENT_MINUTES } from "@/lib/schedules/dates";
import { longDateLabel } from "@/lib/schedules/describe";
import { defaultResultsThread } from "@/lib/schedules/results-thread";
import { formatClockTime } from "@/lib/time/clock-time";
import { Button, Plate, SelectField, TextArea, TextField } from "@/ui";
import type { CalendarCall } from "../calendar/calendar-item";
import { CreateFirstBot } from "../editor/create-first-bot";
import { eventInputId, type RoutineEditorSeed } from "../editor/editor-seed";
import { EventKindControl } from "../editor/event-kind-control";
import { PastTime } from "../editor/past-time";
import { ResultsThreadPicker } from "../editor/results-thread-picker";
import { keepUnsavedBots, unsavedBots } from "../editor/unsaved-choices";
import { EventDialog } from "../event-dialog";
import { type Point, quickCreatePosition } from "./quick-create-position";

const CallGuests = lazy(async () => ({ default: (await import("../editor/call-fields")).CallGuests }));

export interface QuickCreateSeed extends RoutineEditorSeed {
  /** The point in the window that the dialog opens beside. Without it, the dialog is centred. */
  readonly anchor?: Point;
}

export interface QuickCreateDialogProps {
  readonly seed: QuickCreateSeed;
  readonly bots: readonly Bot[];
  readonly routinesOnly?: boolean;
  readonly onClose: () => void;
  /** Continues in the full editor. */
  readonly onMore: (seed: RoutineEditorSeed) => void;
  readonly onSavedRoutine: (routine: Routine) => void;
  readonly onSavedCall: (call: CalendarCall) => void;
}

/** Schedules a routine that runs once, or a call, at the time that the user pointed at. */
export function QuickCreateDialog({
  seed,
  bots,
  routinesOnly = false,
  onClose,
  onMore,
  onSavedRoutine,
  onSavedCall,
}: QuickCreateDialogProps) {
  const { anchor } = seed;
  const [at, setAt] = useState(seed.at);
  const [kind, setKind] = useState(routinesOnly ? "routine" : seed.kind);
  const typedTitle = useKeptInput(eventInputId("title"), seed.name ?? "", z.string());
  const title = typedTitle.value;
  const text = useKeptEdit(eventInputId("instructions"), seed.description ?? "");
  const [earlier] = useState(() => {
    const hasText = typedTitle.isChanged || text.isChanged;
    const chosen = unsavedBots();
    const isBotLeft = bots.some(({ id }) => id === chosen?.botIds[0]);
    return hasText && seed.botIds.length === 0 && isBotLeft ? chosen : undefined;
  });
  const [botIds, setBotIds] = useState(
    () => earlier?.botIds ?? (seed.botIds.length > 0 ? seed.botIds : bots.slice(0, 1).map(idOf)),
  );
  const bot = bots.find(({ id }) => id === botIds[0]);
  const [resultsThreadId, setResultsThreadId] = useState(() => {
    if (earlier) return earlier.resultsThreadId;
    return "resultsThreadId" in seed ? (seed.resultsThreadId ?? null) : defaultResultsThread(bot);
  });
  useEffect(() => keepUnsavedBots({ botIds, resultsThreadId }), [botIds, resultsThreadId]);
  const saving = useAction({ title: title.trim() });
  const dialog = useRef<HTMLDivElement>(null);
  const position = usePositionBeside(dialog, anchor);
  const formId = useId();

  const isCall = kind === "call";
  const durationMinutes = isCall ? seed.durationMinutes : DEFAULT_EVENT_MINUTES;
  const isPast = at <= Date.now();
  const canSave = !isPast && title.trim() !== "" && botIds.length > 0 && (isCall || text.value.trim() !== "");

  function changeBots(ids: readonly string[]) {
    setBotIds(ids);
    if (ids[0] !== botIds[0]) setResultsThreadId(defaultResultsThread(bots.find(({ id }) => id === ids[0])));
  }

  function changeKind(chosen: typeof kind) {
    setKind(chosen);
    if (chosen === "routine") changeBots(botIds.slice(0, 1));
  }

  async function save(attemptId: string) {
    const schedule = { type: "once", at };
    if (isCall) {
      const json = { name: title, description: text.value, botIds, schedule, durationMinutes };
      const request = { method: "POST", json, attemptId };
      const { call } = await fetchLocalApi<{ call: CalendarCall }>("/api/calendar-calls", request);
      onSavedCall(call);
    } else {
      const json = {
        name: title,
        prompt: text.value,
        botId: botIds[0],
        runOn: "nibb",
        enabled: true,
        schedule,
        durationMinutes,
        attachments: [],
        resultsThreadId,
      };
      const request = { method: "POST", json, attemptId };
      const { routine } = await fetchLocalApi<{ routine: Routine }>("/api/routines", request);
      hasMadeRoutine.set(true);
      onSavedRoutine(routine);
    }
    typedTitle.discard();
    text.discard();
    keepUnsavedBots();
  }

  function openEditor() {
    const { anchor: _, ...plainSeed } = seed;
    onMore({ ...plainSeed, at, kind, botIds, name: title, description: text.value, durationMinutes, resultsThreadId });
  }

  return (
    <EventDialog
      ref={dialog}
      label={translate("routines.event.quick")}
      title={translate("routines.event.newCalendar")}
      className={anchor ? "max-w-107.5 md:fixed" : "max-w-107.5"}
      style={position}
      onClose={onClose}
      isCloseDisabled={saving.isRunning}
      error={saving.error}
      footer={
        <>
          <Button
            variant="plain"
            size="large"
            title={translate("routines.event.moreHint")}
            className="-ml-2 mr-auto"
            disabled={saving.isRunning}
            onClick={openEditor}
          >
            {translate("routines.event.more")}
          </Button>
          <Button type="submit" form={formId} variant="accent" size="large" busy={saving.isRunning} disabled={!canSave}>
            {translate("common.save")}
          </Button>
        </>
      }
    >
      <form
        id={formId}
        className="flex flex-col gap-3.5"
        onSubmit={(event) => {
          event.preventDefault();
          if (canSave) void saving.run(save, onClose);
        }}
      >
        <TextField
          className="h-10! text-lg"
          label={translate("routines.event.title")}
          placeholder={translate("routines.event.title")}
          autoFocus
          readOnly={saving.isRunning} // the dialog closes afterwards, so text that is typed meanwhile would be lost
          value={title}
          onChange={({ target }) => typedTitle.change(target.value)}
        />
        {!routinesOnly && <EventKindControl value={kind} onChange={changeKind} />}
        <div className="flex items-center gap-3">
          <Plate size="large">
            <CalendarClock />
          </Plate>
          <p>
            <span className="block font-medium">{longDateLabel(at)}</span>
            <span className="fact block text-ink-secondary">
              {formatClockTime(at)}
              {isCall && ` – ${formatClockTime(at + durationMinutes * 60_000)}`}
            </span>
          </p>
        </div>
        {isPast && <PastTime onChange={setAt} />}
        {bots.length === 0 && <CreateFirstBot hint={translate("routines.event.comeBack")} onCreate={onClose} />}
        {bots.length > 0 && isCall && (
          <Suspense fallback={null}>
            <CallGuests bots={bots} selected={botIds} onChange={changeBots} />
          </Suspense>
        )}
        {bots.length > 0 && !isCall && (
          <SelectField
            label={translate("routines.event.assign")}
            value={botIds[0] ?? ""}
            onChange={({ target }) => changeBots([target.value])}
          >
            <option value="">{translate("routines.event.assign")}</option>
            {bots.map(({ id, name }) => (
              <option key={id} value={id}>
                {name}
              </option>
            ))}
          </SelectField>
        )}
        <TextArea
          label={isCall ? "Add a description (optional)" : translate("routines.event.task")}
          placeholder={isCall ? "Add a description (optional)" : translate("routines.event.task")}
          rows={3}
          readOnly={saving.isRunning}
          value={text.value}
          onChange={({ target }) => text.change(target.value)}
        />
        {!isCall && (
          <ResultsThreadPicker
            bot={bot}
            value={resultsThreadId}
            onChange={(threadId) => setResultsThreadId(threadId ?? null)}
          />
        )}
      </form>
    </EventDialog>
  );
}

function idOf({ id }: Bot): string {
  return id;
}

/** Measures the dialog before it is painted, and again when its size or the window's changes. */
function usePositionBeside(dialog: RefObject<HTMLElement | null>, anchor: Point | undefined) {
  const [position, setPosition] = useState<{ readonly left: number; readonly top: number }>();
  const updatePosition = useEffectEvent(() => {
    if (!dialog.current || !anchor) return;
    const { offsetWidth: width, offsetHeight: height } = dialog.current;
    setPosition(quickCreatePosition(anchor, { width, height }, { width: innerWidth, height: innerHeight }));
  });
  useLayoutEffect(() => updatePosition(), []);
  useEffect(() => {
    const update = () => updatePosition();
    const resized = new ResizeObserver(update);
    if (dialog.current) resized.observe(dialog.current);
    window.addEventListener("resize", update);
    return () => {
      resized.disconnect();
      window.removeEventListener("resize", update);
    };
  }, [dialog]);
  return position;
}
