import { CalendarClock, ChevronRight } from "lucide-react";
import { useState } from "react";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { Routine, RoutineRun, RunPlace } from "@/lib/records/routine";
import { useAppStore, useDispatch } from "@/store";
import { Button, Plate } from "@/ui";
import { RoutineEditorDialog } from "./editor/routine-editor-dialog";
import { RoutinesList } from "./routine-list/routines-list";

export interface BotRoutinesCardProps {
  readonly bot: Bot;
  /** The bot's routines, in display order. */
  readonly routines: readonly Routine[];
  /** The runs of all routines. */
  readonly runs: readonly RoutineRun[];
  readonly defaultRunOn?: RunPlace;
}

/**
 * A bot's routines, for its settings and its computer panel. Use the bot's id as the React key: the state holds the
 * routine that is being edited.
 */
export function BotRoutinesCard({ bot, routines, runs, defaultRunOn }: BotRoutinesCardProps) {
  const dispatch = useDispatch();
  const loadState = useAppStore(({ routinesLoadState }) => routinesLoadState);
  const [editor, setEditor] = useState<{ readonly routine?: Routine }>();
  const showLogs = (routineId?: string) =>
    dispatch({ type: "showRoutines", section: "logs", botId: bot.id, ...(routineId && { routineId }) });
  return (
    <div className="flex flex-col items-stretch gap-3">
      <div className="flex flex-wrap items-center gap-2">
        <Plate size="medium">
          <CalendarClock />
        </Plate>
        <h3 className="font-medium">{translate("computer.tab.routines")}</h3>
        <span className="font-mono text-ink-secondary text-xs">{routines.length}</span>
        <span className="ml-auto flex gap-1.5">
          <Button onClick={() => setEditor({})}>{translate("computer.routines.create")}</Button>
          <Button onClick={() => showLogs()}>{translate("routines.logs")}</Button>
        </span>
      </div>
      <RoutinesList
        routines={routines}
        runs={runs}
        loading={loadState === "loading" && routines.length === 0}
        error={loadState === "error"}
        onOpen={(routine) => setEditor({ routine })}
        onLogs={({ id }) => showLogs(id)}
      />
      <Button
        variant="plain"
        className="self-start"
        onClick={() => dispatch({ type: "showRoutines", section: "schedule", view: "list", botId: bot.id })}
      >
        {translate("computer.routines.openTitle")}
        <ChevronRight />
      </Button>
      {editor && (
        <RoutineEditorDialog
          routine={editor.routine}
          bots={[bot]}
          lockedBotId={bot.id}
          defaultRunOn={defaultRunOn}
          onClose={() => setEditor(undefined)}
        />
      )}
    </div>
  );
}
