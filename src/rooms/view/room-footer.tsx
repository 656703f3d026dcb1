import { type CloudRoom, isGroupChatRoom } from "@shared/rooms/cloud-rooms";
import { translate } from "@/lib/language/translate";
import { Button } from "@/ui";
import { UnsentText } from "@/ui/unsent-text";
import { RoomComposer } from "../composer/room-composer";
import { roomDraftId } from "../composer/room-draft-id";
import type { RoomParticipants } from "../people/room-participants";
import { roomComposerHint } from "./room-intro";
import type { RoomSender } from "./use-room-actions";

export interface RoomFooterProps {
  /** The room's record. Undefined until loaded, but the user can already write. */
  readonly room: CloudRoom | undefined;
  readonly roomId: string;
  /** The id of the bot that the room belongs to. */
  readonly projectId: string;
  readonly name: string;
  readonly participants: RoomParticipants;
  readonly isMember: boolean;
  readonly isJoining: boolean;
  readonly onJoin: () => void;
  readonly sender: RoomSender;
  readonly onSend: () => void;
  readonly isThreadOpen: boolean;
}

/** The message box. If the user cannot write, shows the reason or a button to join the room instead. */
export function RoomFooter(props: RoomFooterProps) {
  const { room, roomId, projectId, name, participants, isMember, isJoining, onJoin, sender, onSend, isThreadOpen } =
    props;
  const draftId = roomDraftId(roomId);
  if (room?.archived_at) return <Note text={translate("rooms.archivedNotice")} draftId={draftId} />;
  if (room && !isMember) {
    return (
      <div className="flex flex-wrap items-center gap-3 rounded-xl bg-card p-3.5 inset-ring inset-ring-hairline">
        <p className="min-w-0 flex-1 truncate text-ink-secondary">{translate("rooms.viewing", { name })}</p>
        <Button size="large" variant="accent" busy={isJoining} onClick={onJoin}>
          {translate("rooms.joinRoom")}
        </Button>
        {/* The user may have been writing when somebody removed them from the room. */}
        <div className="basis-full empty:hidden">
          <UnsentText draftId={draftId} />
        </div>
      </div>
    );
  }
  if (room && !room.can_write) return <Note text={translate("rooms.readOnly")} draftId={draftId} />;
  const hint = room && isGroupChatRoom(room) ? ` · ${roomComposerHint(room)}` : "";
  return (
    <RoomComposer
      draftId={draftId}
      placeholder={translate("rooms.messageRoom", { name }) + hint}
      roomName={name}
      projectId={projectId}
      participants={participants}
      sender={sender}
      onSend={onSend}
      isThreadOpen={isThreadOpen}
    />
  );
}

function Note({ text, draftId }: { readonly text: string; readonly draftId: string }) {
  return (
    <div className="grid gap-2 py-2 text-center text-ink-secondary">
      <p>{text}</p>
      <UnsentText draftId={draftId} />
    </div>
  );
}
