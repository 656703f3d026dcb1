import type { CloudRoom } from "@shared/rooms/cloud-rooms";
import { Square } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { BotAvatar } from "@/mascot";
import { useStore } from "@/store";
import { Button, Spinner } from "@/ui";
import { classNames } from "@/ui/class-names";
import { roomMemberName } from "../people/member-name";
import type { RoomParticipants } from "../people/room-participants";

export interface RoomAnsweringBarProps {
  readonly room: CloudRoom;
  readonly participants: RoomParticipants;
  /** The person who must answer the speaking bot's open request: the user, or another person who owns the bot. */
  readonly awaited: "user" | "owner" | undefined;
  /** Whether the text must say that the answer appears in a thread, because this bar is not in that thread. */
  readonly isElsewhere: boolean;
  /** Opens the thread in which the bot is answering. Undefined if that thread is open. */
  readonly onOpenThread?: () => void;
  /** Stops the answering bot. Undefined for a user who cannot post. */
  readonly onStop?: () => void;
  readonly isStopping: boolean;
}

/** Shows which bot is answering in a group chat, and which ones are next. */
export function RoomAnsweringBar(props: RoomAnsweringBarProps) {
  const { room, participants, awaited, isElsewhere, onOpenThread, onStop, isStopping } = props;
  const { speaking_session_id: speakerId, queued_session_ids } = room.run;
  const bot = participants.botOf(speakerId);
  const store = useStore();
  const text = awaited
    ? translate(awaited === "user" ? "rooms.waitingForYou" : "rooms.waitingForOwner", {
        name: nameOfSeat(room, speakerId) ?? "",
      })
    : answeringText(room, speakerId, queued_session_ids, isElsewhere);
  return (
    <div className="mx-auto flex min-h-11 w-full max-w-176 flex-wrap items-center justify-end gap-x-2.5 gap-y-1 px-4 py-1">
      {bot ? <BotAvatar bot={bot} size={28} state={awaited ? "listening" : "thinking"} label="" /> : <Spinner />}
      <span
        role="status"
        className={classNames(
          "min-w-0 flex-1 basis-48 truncate",
          awaited ? "text-warning" : "shimmering text-ink-secondary",
        )}
      >
        {text}
      </span>
      {awaited === "user" && speakerId && (
        <Button variant="accent" onClick={() => store.selectThread({ threadId: speakerId })}>
          {translate("rooms.answerBot")}
        </Button>
      )}
      {onOpenThread && (
        <Button variant="plain" onClick={onOpenThread}>
          {translate("rooms.viewThread")}
        </Button>
      )}
      {onStop && (
        <Button
          icon={<Square className="size-3" />}
          title={translate("rooms.stopRound")}
          busy={isStopping}
          onClick={onStop}
        >
          {translate("chat.stop")}
        </Button>
      )}
    </div>
  );
}

function answeringText(
  room: CloudRoom,
  speakerId: string | null,
  queuedIds: readonly string[],
  isElsewhere: boolean,
): string {
  const name = nameOfSeat(room, speakerId);
  const queued = queuedIds.flatMap((id) => nameOfSeat(room, id) ?? []);
  const next = queued.join(", ");
  if (!name) return queued[0] ? translate("rooms.waitingTurn", { name: queued[0] }) : "";
  if (isElsewhere) {
    return next
      ? translate("rooms.answeringInThreadNext", { name, next })
      : translate("rooms.answeringInThread", { name });
  }
  return next ? translate("rooms.answeringNext", { name, next }) : translate("rooms.answering", { name });
}

function nameOfSeat({ members }: CloudRoom, sessionId: string | null): string | undefined {
  const member = sessionId && members.find(({ session_id }) => session_id === sessionId);
  return member ? roomMemberName(member) : undefined;
}
