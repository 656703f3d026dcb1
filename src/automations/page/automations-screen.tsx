import { ignored } from "@shared/errors/ignored";
import { useEffect, useEffectEvent, useMemo, useState } from "react";
import { isImeComposing } from "@/lib/keyboard/composition";
import { shortcutLetter } from "@/lib/keyboard/shortcut-letter";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { isPageCovered } from "@/lib/overlays/layers";
import type { Bot } from "@/lib/records/bot";
import type { Routine, RoutineRun } from "@/lib/records/routine";
import { isUnseenFailure, latestRunOf } from "@/lib/routines/run-status";
import { addDays, DEFAULT_EVENT_MINUTES, nextWholeHour, startOfDay, startOfWeek } from "@/lib/schedules/dates";
import { type AppState, useAppStore, useDispatch } from "@/store";
import { LoadingLine, ToolPage } from "@/ui";
import { BotScheduleDock } from "../calendar/bot-schedule-dock";
import { CalendarGrid } from "../calendar/calendar-grid";
import type { CalendarItem, RoutineItem } from "../calendar/calendar-item";
import { callOccurrencesInRange, expandCalendarItems } from "../calendar/calendar-items";
import { eventBotId } from "../calendar/event-appearance";
import { occurrenceToEdit, type RoutineEditorSeed, seedForRoutine } from "../editor/editor-seed";
import { RoutineEditor } from "../editor/routine-editor";
import { LoadStatus } from "../load-status";
import { RoutinesList } from "../routine-list/routines-list";
import { RoutineRunLogs } from "../run-log/routine-run-logs";
import { useRefreshedRoutines } from "../use-refreshed-routines";
import { ALL_BOTS, AutomationsToolbar, NewAutomationMenu, type PageView } from "./automations-toolbar";
import { CalendarItemDetail } from "./calendar-item-detail";
import { PausedRoutinesDialog } from "./paused-routines-dialog";
import { QuickCreateDialog, type QuickCreateSeed } from "./quick-create-dialog";
import { countRoutines, pausedRoutines } from "./routine-counts";
import { useCalendarChanges } from "./use-calendar-changes";

/** The dialog that is open over the page. */
type Overlay =
  | { readonly kind: "quick-create"; readonly seed: QuickCreateSeed }
  | { readonly kind: "editor"; readonly seed: RoutineEditorSeed }
  | { readonly kind: "detail"; readonly item: CalendarItem }
  | { readonly kind: "paused" };

export interface AutomationsScreenProps {
  /** Hides everything that concerns calls. */
  readonly routinesOnly?: boolean;
  readonly onBack: () => void;
  /** Opens the chat of a group or bot. */
  readonly onOpenRoom: (id: string) => void;
}

/** Loads the outputs of these runs, by default of the newest. They arrive as changes of the runs. */
async function loadOutputs(runIds?: readonly string[]): Promise<void> {
  await fetchLocalApi("/api/routine-runs/outputs", { method: "POST", json: { runIds } }).catch(
    ignored("the runs show without outputs"),
  );
}

/** The routines of all bots: a calendar, a list and the run logs. */
export function AutomationsScreen({ routinesOnly = true, onBack, onOpenRoom }: AutomationsScreenProps) {
  const dispatch = useDispatch();
  const bots = useAppStore((state) => state.bots);
  const groups = useAppStore((state) => state.groups);
  const routines = useAppStore((state) => state.routines);
  const runs = useAppStore(({ routineRuns }) => routineRuns);
  const loadState = useAppStore(({ routinesLoadState }) => routinesLoadState);
  const [page, changePage] = usePageView();
  const [overlay, setOverlay] = useState<Overlay>();
  const [placedBot, setPlacedBot] = useState<Bot>();
  const [newRoutine, setNewRoutine] = useState<Routine>();
  useRefreshedRoutines();
  const changes = useCalendarChanges();
  const { calls, upsertCall, loadCalls } = changes;

  const { section, view, days, anchor, botFilter, routineFilter } = page;
  const visibleBots = bots.filter(({ hidden }) => !hidden);
  // After a change of the time zone, the anchor is no longer at midnight.
  const from = days === 7 ? startOfWeek(anchor) : startOfDay(anchor);
  const items = useMemo(() => {
    const to = addDays(from, days);
    const all: CalendarItem[] = [
      ...expandCalendarItems(routines, runs, from, to),
      ...callOccurrencesInRange(calls, from, to),
    ];
    return all.filter((item) => itemMatchesBotFilter(item, botFilter)).toSorted((one, other) => one.at - other.at);
  }, [routines, runs, calls, from, days, botFilter]);
  const matchesBotFilter = ({ botId }: { readonly botId: string }) => botFilter === ALL_BOTS || botId === botFilter;
  const listedRoutines = routines.filter(matchesBotFilter);
  const loggedRuns = runs.filter(matchesBotFilter);
  const isLoading = loadState === "loading";
  const hasError = loadState === "error";
  const isCalendar = section === "calendar" && view === "calendar";

  const loadCallsOnce = useEffectEvent(loadCalls);
  useEffect(() => {
    if (!routinesOnly) void loadCallsOnce();
  }, [routinesOnly]);

  useEffect(() => {
    if (loadState === "ready") void loadOutputs();
  }, [loadState]);

  const closeOverlay = () => setOverlay(undefined);
  const openEditor = (seed: RoutineEditorSeed) => setOverlay({ kind: "editor", seed });
  function openQuickCreate(slot: Partial<QuickCreateSeed> = {}) {
    const seed = { kind: "routine", at: nextWholeHour(), durationMinutes: DEFAULT_EVENT_MINUTES, botIds: [] } as const;
    setPlacedBot(undefined);
    setOverlay({ kind: "quick-create", seed: { ...seed, ...slot } });
  }
  /**
   * Makes a saved routine visible, so that the user sees that the save succeeded: resets the bot filter if it hides the
   * routine. If the routine is new, the calendar also scrolls to it. If it has no run on the displayed dates, the
   * calendar first changes to the date of its next run.
   */
  function showSavedRoutine(routine: Routine, isNew: boolean) {
    if (!matchesBotFilter(routine)) changePage({ botFilter: ALL_BOTS });
    if (!isNew) return;
    const isVisible = !isCalendar || expandCalendarItems([routine], [], from, addDays(from, days)).length > 0;
    if (!isVisible && routine.nextRunAt) changePage({ anchor: startOfDay(routine.nextRunAt) });
    setNewRoutine(routine);
  }
  function openItem(item: CalendarItem) {
    const run = item.kind === "routine" ? item.run : null;
    if (run && isUnseenFailure(run)) dispatch({ type: "markRoutineRunSeen", runId: run.id });
    setOverlay({ kind: "detail", item });
  }
  function openRun(run: RoutineRun) {
    const { id, scheduledFor, durationMinutes = DEFAULT_EVENT_MINUTES, routineId } = run;
    const routine = routines.find((candidate) => candidate.id === routineId) ?? null;
    openItem({ kind: "routine", id, at: scheduledFor, durationMinutes, routine, run });
  }
  /**
   * Opens the details of a routine. If its latest run is waiting for the user, opens that run instead, because only a
   * run's details link to its thread.
   */
  function openRoutine(routine: Routine) {
    const latest = latestRunOf(routine.id, runs);
    if (latest?.status === "waiting") openRun(latest);
    else openItem(itemOfRoutine(routine));
  }

  usePageShortcuts((key) => {
    const shortcuts: Readonly<Record<string, (() => void) | undefined>> = {
      c: openQuickCreate,
      t: () => changePage({ anchor: startOfDay(Date.now()) }),
      "1": () => changePage({ days: 1 }),
      "3": () => changePage({ days: 3 }),
      w: () => changePage({ days: 7 }),
    };
    return section === "calendar" ? shortcuts[key] : undefined;
  });

  return (
    <ToolPage
      title={<span data-tour="automations-page">{translate("sidebar.nav.automations")}</span>}
      detail={
        isCalendar && isLoading && routines.length === 0 && <LoadingLine>{translate("routines.loading")}</LoadingLine>
      }
      backLabel={translate("phone.back")}
      onBack={onBack}
      isFullWidth={isCalendar}
      actions={
        <NewAutomationMenu
          onCreate={() => {
            changePage({ section: "calendar" });
            openQuickCreate();
          }}
        />
      }
      toolbar={
        <AutomationsToolbar
          {...page}
          rangeStart={from}
          counts={countRoutines(routines, runs)}
          bots={bots.filter(({ id, hidden }) => !hidden || id === botFilter)}
          onChange={changePage}
          onShowFailed={() => dispatch({ type: "showRoutines", section: "logs" })}
          onShowPaused={() => setOverlay({ kind: "paused" })}
        />
      }
    >
      {isCalendar && <LoadStatus loading={false} error={hasError} />}
      {section === "logs" && (
        <RoutineRunLogs
          runs={loggedRuns}
          bots={bots}
          loading={isLoading && loggedRuns.length === 0}
          error={hasError}
          routineId={routineFilter}
          onClearRoutine={() => changePage({ routineFilter: undefined })}
          loadOutputs={loadOutputs}
          onOpen={openRun}
        />
      )}
      {section === "calendar" && view === "list" && (
        <RoutinesList
          routines={listedRoutines}
          runs={runs}
          bots={bots}
          loading={isLoading && listedRoutines.length === 0}
          error={hasError}
          onOpen={openRoutine}
          onLogs={({ id }) => changePage({ section: "logs", routineFilter: id })}
        />
      )}
      {isCalendar && (
        <div className="flex min-h-0 flex-1">
          <BotScheduleDock
            bots={visibleBots}
            anchor={anchor}
            onSelectDate={(day) => changePage({ anchor: startOfDay(day) })}
            onChooseBot={setPlacedBot}
          />
          <CalendarGrid
            anchor={from}
            days={days}
            items={items}
            bots={bots}
            groups={groups}
            placedBot={placedBot}
            newRoutine={newRoutine}
            onPlacingEnd={() => setPlacedBot(undefined)}
            onOpen={openItem}
            onCreate={openQuickCreate}
            onMove={changes.moveCalendarItem}
            onResize={changes.resizeCalendarItem}
          />
        </div>
      )}

      {overlay?.kind === "quick-create" && (
        <QuickCreateDialog
          seed={overlay.seed}
          bots={visibleBots}
          routinesOnly={routinesOnly}
          onClose={closeOverlay}
          onMore={openEditor}
          onSavedRoutine={(routine) => {
            dispatch({ type: "routinePatched", routine });
            showSavedRoutine(routine, true);
          }}
          onSavedCall={upsertCall}
        />
      )}
      {overlay?.kind === "editor" && (
        <RoutineEditor
          seed={overlay.seed}
          bots={bots.filter(({ id, hidden }) => !hidden || id === overlay.seed.routine?.botId)}
          routinesOnly={routinesOnly}
          onClose={closeOverlay}
          onSavedRoutine={(routine) => showSavedRoutine(routine, !overlay.seed.routine)}
          onSavedCall={upsertCall}
        />
      )}
      {overlay?.kind === "detail" && (
        <CurrentItemDetail
          key={`${overlay.item.kind} ${overlay.item.id}`}
          item={overlay.item}
          calls={calls}
          bots={bots}
          onClose={closeOverlay}
          onEdit={openEditor}
          onCallChanged={changes.removeCall}
          onOpenRoom={onOpenRoom}
        />
      )}
      {overlay?.kind === "paused" && (
        <PausedRoutinesDialog
          routines={pausedRoutines(routines)}
          bots={bots}
          groups={groups}
          onClose={closeOverlay}
          onEdit={(routine) => openEditor(seedForRoutine(routine))}
          onOpenRoom={onOpenRoom}
        />
      )}
      {changes.question}
    </ToolPage>
  );
}

/** The page's section, dates and filters. Every `showRoutines` action resets them, even while the page is open. */
function usePageView(): readonly [PageView, (patch: Partial<PageView>) => void] {
  const focus = useAppStore(({ routinesFocus }) => routinesFocus);
  const [page, setPage] = useState<PageView>(() => ({
    days: 7,
    anchor: startOfDay(Date.now()),
    ...pageViewForFocus(focus),
  }));
  const [shownFocus, setShownFocus] = useState(focus);
  if (shownFocus.nonce !== focus.nonce) {
    setShownFocus(focus);
    setPage({ ...page, ...pageViewForFocus(focus) });
  }
  return [page, (patch) => setPage((current) => ({ ...current, ...patch }))];
}

function pageViewForFocus({ section, view, botId = ALL_BOTS, routineId }: AppState["routinesFocus"]) {
  return {
    section: section === "logs" ? "logs" : "calendar",
    view: view === "list" ? "list" : "calendar",
    botFilter: botId,
    routineFilter: routineId,
  } as const;
}

function itemMatchesBotFilter(item: CalendarItem, botFilter: string): boolean {
  if (botFilter === ALL_BOTS) return true;
  return item.kind === "call" ? item.call.botIds.includes(botFilter) : eventBotId(item) === botFilter;
}

function itemOfRoutine(routine: Routine): RoutineItem {
  const { id, nextRunAt, durationMinutes } = routine;
  return { kind: "routine", id, at: nextRunAt ?? occurrenceToEdit(routine), durationMinutes, routine, run: null };
}

/** Handles single-key shortcuts, except while a field or a dialog has focus. */
function usePageShortcuts(find: (key: string) => (() => void) | undefined): void {
  const handleKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const { target, metaKey, ctrlKey, altKey } = event;
    const isInField =
      target instanceof Element && target.closest("input, textarea, select, [contenteditable]") !== null;
    if (event.defaultPrevented || metaKey || ctrlKey || altKey || isInField) return;
    if (isImeComposing(event) || isPageCovered()) return;
    const act = find(shortcutLetter(event));
    if (!act) return;
    event.preventDefault();
    act();
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => handleKeyDown(event);
    window.addEventListener("keydown", listener);
    return () => window.removeEventListener("keydown", listener);
  }, []);
}

interface CurrentItemDetailProps {
  readonly item: CalendarItem;
  readonly calls: ReturnType<typeof useCalendarChanges>["calls"];
  readonly bots: readonly Bot[];
  readonly onClose: () => void;
  readonly onEdit: (seed: RoutineEditorSeed) => void;
  readonly onCallChanged: (callId: string) => void;
  readonly onOpenRoom: (id: string) => void;
}

/** The details of an item, with the current records of its routine, run or call. */
function CurrentItemDetail({ item, calls, onEdit, ...detailProps }: CurrentItemDetailProps) {
  const current = useAppStore(({ routines, routineRuns }): CalendarItem | undefined => {
    if (item.kind === "call") {
      const call = calls.find(({ id }) => id === item.call.id);
      return call && { ...item, call };
    }
    const routine = routines.find(({ id }) => id === item.routine?.id) ?? null;
    // The item of `itemOfRoutine` stands for the next run, which changes when the routine is resumed.
    const at = (item.id === routine?.id && routine.nextRunAt) || item.at;
    return { ...item, at, routine, run: routineRuns.find(({ id }) => id === item.run?.id) ?? item.run };
  });
  if (!current) return null;
  return <CalendarItemDetail item={current} onEdit={() => onEdit(seedOfItem(current))} {...detailProps} />;
}

function seedOfItem(item: CalendarItem): RoutineEditorSeed {
  const { at } = item;
  if (item.kind === "call") {
    const { call } = item;
    return { kind: "call", at, durationMinutes: call.durationMinutes, botIds: call.botIds, call };
  }
  const { routine, run } = item;
  if (routine) return seedForRoutine(routine, at);
  return {
    kind: "routine",
    at,
    durationMinutes: run?.durationMinutes ?? DEFAULT_EVENT_MINUTES,
    botIds: run ? [run.botId] : [],
  };
}
