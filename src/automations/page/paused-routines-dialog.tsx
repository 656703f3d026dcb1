import { Users } from "lucide-react";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import type { Routine } from "@/lib/records/routine";
import { describeRoutineSchedule } from "@/lib/schedules/describe";
import { BotAvatar } from "@/mascot";
import { useDispatch } from "@/store";
import { Button, Plate } from "@/ui";
import { EventDialog } from "../event-dialog";

export interface PausedRoutinesDialogProps {
  readonly routines: readonly Routine[];
  readonly bots: readonly Bot[];
  readonly groups: readonly Group[];
  readonly onClose: () => void;
  readonly onEdit: (routine: Routine) => void;
  readonly onOpenRoom: (id: string) => void;
}

export function PausedRoutinesDialog({
  routines,
  bots,
  groups,
  onClose,
  onEdit,
  onOpenRoom,
}: PausedRoutinesDialogProps) {
  const dispatch = useDispatch();
  return (
    <EventDialog
      label={translate("routines.paused")}
      title={translate("routines.paused")}
      subtitle={<p className="mt-0.5 text-ink-secondary">{translate("routines.pausedHint")}</p>}
      className="max-w-130"
      onClose={onClose}
    >
      <ul className="-my-2">
        {routines.map((routine) => {
          const { id, name, schedule, botId, target, groupId } = routine;
          const bot = bots.find((candidate) => candidate.id === botId);
          const group = target === "room-goal" ? groups.find((candidate) => candidate.id === groupId) : undefined;
          const description = describeRoutineSchedule(schedule);
          return (
            <li key={id} className="flex flex-wrap items-center gap-3 border-b py-2.5 last:border-b-0">
              {group && (
                <Plate size="large">
                  <Users />
                </Plate>
              )}
              {!group && bot && <BotAvatar bot={bot} size={36} state="sleeping" animated={false} label="" />}
              <div className="min-w-40 flex-1">
                <p className="truncate font-medium" title={name}>
                  {name}
                </p>
                <p className="text-ink-secondary text-sm">
                  {group ? `Team goal · ${group.name} · ${description}` : description}
                </p>
              </div>
              <div className="flex gap-1.5">
                {group && (
                  <Button
                    onClick={() => {
                      onOpenRoom(group.id);
                      onClose();
                    }}
                  >
                    Group
                  </Button>
                )}
                <Button onClick={() => dispatch({ type: "updateRoutine", routineId: id, patch: { enabled: true } })}>
                  {translate("routines.event.resumeShort")}
                </Button>
                <Button onClick={() => onEdit(routine)}>{translate("routines.event.editShort")}</Button>
              </div>
            </li>
          );
        })}
      </ul>
    </EventDialog>
  );
}
