import type { Bot } from "@/lib/records/bot";
import type { Routine, RunPlace } from "@/lib/records/routine";
import { DEFAULT_EVENT_MINUTES, nextWholeHour } from "@/lib/schedules/dates";
import { type RoutineEditorSeed, seedForRoutine } from "./editor-seed";
import { RoutineEditor } from "./routine-editor";

export interface RoutineEditorDialogProps {
  /** Missing for a new routine. */
  readonly routine?: Routine;
  readonly bots: readonly Bot[];
  readonly lockedBotId: string;
  readonly defaultRunOn?: RunPlace;
  readonly onClose: () => void;
}

/** The routine editor for one bot. */
export function RoutineEditorDialog({ routine, lockedBotId, ...editorProps }: RoutineEditorDialogProps) {
  const seed: RoutineEditorSeed = routine
    ? seedForRoutine(routine)
    : { kind: "routine", at: nextWholeHour(), durationMinutes: DEFAULT_EVENT_MINUTES, botIds: [lockedBotId] };
  return <RoutineEditor seed={seed} lockedBotId={lockedBotId} routinesOnly onSavedCall={() => {}} {...editorProps} />;
}
