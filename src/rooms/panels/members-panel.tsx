import { type CloudRoomMember, isGroupChatRoom } from "@shared/rooms/cloud-rooms";
import { Pencil, UserMinus } from "lucide-react";
import { type KeyboardEvent, useState } from "react";
import { isImeComposing } from "@/lib/keyboard/composition";
import { translate } from "@/lib/language/translate";
import { isWindowBlur } from "@/lib/overlays/focus";
import { ownsThread, useAppStore, useStore } from "@/store";
import { Button, ErrorLine, IconButton, InitialsAvatar, ModalShell, PersonOrBotAvatar, Spinner, TextField } from "@/ui";
import { fetchCloudRoomsApi } from "../client/request";
import { memberCountLabel } from "../dialog/browse-rooms-panel";
import { RoomsOffNotice } from "../dialog/rooms-off";
import { roomMemberName } from "../people/member-name";
import { RoomStatusDot, roomStatusLabel } from "../people/room-status";
import type { RoomControls } from "../view/room-controls";
import { AddMembers } from "./add-members";
import { RoomAnswerSettings, RoomGroupChatSwitch } from "./answer-settings";
import { SidePanel } from "./side-panel";
import { type MemberChanges, useMemberChanges } from "./use-member-changes";

export interface RoomMembersPanelProps {
  readonly controls: RoomControls;
  readonly onClose: () => void;
}

/** A room's settings and members. */
export function RoomMembersPanel({ controls, onClose }: RoomMembersPanelProps) {
  const { room, canPost, participants } = controls;
  const changes = useMemberChanges(controls);
  // A bot whose thread was deleted can no longer answer here. Adding it again replaces this member.
  const members = room.members.filter(({ deleted }) => !deleted);
  const people = members.filter(({ kind }) => kind === "person");
  const seats = members.filter(({ kind }) => kind === "session");
  return (
    <SidePanel
      label={translate("rooms.members")}
      title={memberCountLabel(members.length)}
      closeLabel={translate("rooms.closeMembers")}
      className="w-85"
      onClose={onClose}
    >
      <div className="flex min-h-0 flex-1 flex-col gap-5 overflow-y-auto p-4">
        <RoomGroupChatSwitch controls={controls} />
        {isGroupChatRoom(room) && <RoomAnswerSettings controls={controls} />}
        {canPost && <AddMembers controls={controls} changes={changes} />}
        {changes.lacking && (
          <RoomsOffNotice
            bots={changes.lacking}
            actionLabel={translate("rooms.turnOn")}
            onEnabled={changes.clearLacking}
          />
        )}
        <ErrorLine text={changes.error} />
        {people.length > 0 && (
          <section>
            <h3 className={GROUP_HEADING}>{translate("rooms.people")}</h3>
            <ul className="-mx-2">
              {people.map((member) => (
                <MemberRow key={member.member_id} member={member} controls={controls} changes={changes}>
                  <InitialsAvatar label={member.label} />
                  <span className="min-w-0 flex-1 truncate">
                    {member.user_id === participants.userId
                      ? translate("rooms.you", { name: member.label })
                      : member.label}
                  </span>
                </MemberRow>
              ))}
            </ul>
          </section>
        )}
        {seats.length > 0 && (
          <section>
            <h3 className={GROUP_HEADING}>{translate("rooms.agents")}</h3>
            <ul className="-mx-2">
              {seats.map((member) => (
                <SeatRow key={member.member_id} member={member} controls={controls} changes={changes} />
              ))}
            </ul>
          </section>
        )}
      </div>
    </SidePanel>
  );
}

const GROUP_HEADING = "mb-1 font-medium text-ink-secondary text-xs";

interface MemberProps {
  readonly member: CloudRoomMember;
  readonly controls: RoomControls;
  readonly changes: MemberChanges;
}

const NAME_LENGTH = 32;

function SeatRow({ member, controls, changes }: MemberProps) {
  const { session_id: sessionId = "", project_id: botId = "", label, status, bot_name, display_name } = member;
  const { base, participants, canPost } = controls;
  const { selectThread } = useStore();
  const [edited, setEdited] = useState<string>();
  const bot = participants.botOf(sessionId);
  // A colleague's thread is not listed, and opening it would show a thread of the user's own instead.
  const canOpen = useAppStore(({ bots }) => bots.some((candidate) => ownsThread(candidate, sessionId)));
  const name = roomMemberName(member);
  const botName = bot?.name ?? bot_name;
  const isSaving = changes.busyId === sessionId;
  const close = () => setEdited(undefined);

  function handleKeyDown(event: KeyboardEvent) {
    if (isImeComposing(event.nativeEvent) || (event.key !== "Enter" && event.key !== "Escape")) return;
    event.preventDefault();
    event.stopPropagation();
    if (event.key === "Escape") return close();
    const path = `${base}/sessions/${encodeURIComponent(sessionId)}`;
    const request = { method: "PATCH", body: { name: edited?.trim() ?? "" } } as const;
    void changes.run(sessionId, () => fetchCloudRoomsApi(path, request), close);
  }
  if (edited !== undefined) {
    return (
      <li className="px-2 py-1.5">
        <TextField
          autoFocus
          label={translate("rooms.renameLabel")}
          placeholder={translate("rooms.renamePlaceholder")}
          maxLength={NAME_LENGTH}
          enterKeyHint="done" // otherwise phones may show "Next", which discards the name
          readOnly={isSaving}
          trailing={isSaving && <Spinner className="size-3.5" />}
          value={edited}
          onChange={({ target }) => setEdited(target.value)}
          onKeyDown={handleKeyDown}
          // Keep the field while saving, so that a rejected name is not lost.
          onBlur={(event) => isSaving || isWindowBlur(event) || close()}
        />
        <p className="mt-1 text-ink-secondary text-xs">{translate("rooms.renameHint")}</p>
      </li>
    );
  }
  const detail = [roomStatusLabel(status), botName !== name && botName].filter(Boolean).join(" · ");
  const content = (
    <>
      <PersonOrBotAvatar kind="session" label={label} bot={bot} />
      <span className="min-w-0 flex-1">
        <span className="block truncate">{name}</span>
        <span className="flex items-center gap-1.5 text-ink-secondary text-sm">
          <RoomStatusDot status={status} />
          <span className="truncate">{detail}</span>
        </span>
      </span>
    </>
  );
  return (
    <MemberRow
      member={member}
      controls={controls}
      changes={changes}
      onRename={canPost ? () => setEdited(display_name || name) : undefined}
    >
      {canOpen ? (
        <button
          type="button"
          className="flex min-w-0 flex-1 items-center gap-2.5 rounded-sm text-start"
          onClick={() => selectThread({ botId, threadId: sessionId })}
        >
          {content}
        </button>
      ) : (
        content
      )}
    </MemberRow>
  );
}

interface MemberRowProps extends MemberProps {
  readonly onRename?: () => void;
  readonly children: React.ReactNode;
}

function MemberRow({ member, controls, changes, onRename, children }: MemberRowProps) {
  const { kind, user_id: userId, session_id: sessionId } = member;
  const { base, participants, canPost, onLeave } = controls;
  const [isConfirming, setConfirming] = useState(false);
  const id = sessionId ?? userId;
  const name = roomMemberName(member);
  const isSelf = userId !== undefined && userId === participants.userId;
  const removeLabel = translate(isSelf ? "rooms.leave" : "rooms.remove");

  function removeMember() {
    setConfirming(false);
    if (!id) return;
    const path = `${base}/${sessionId ? "sessions" : "people"}/${encodeURIComponent(id)}`;
    void changes.run(id, () => fetchCloudRoomsApi(path, { method: "DELETE" }), isSelf ? onLeave : undefined);
  }
  return (
    <li className="group/row flex min-h-11 items-center gap-2.5 rounded-md px-2 py-1 hover:bg-raised/60">
      {children}
      {changes.busyId === id && <Spinner />}
      {canPost && changes.busyId !== id && (
        <span className="flex flex-none items-center opacity-0 focus-within:opacity-100 group-hover/row:opacity-100 pointer-coarse:opacity-100">
          {onRename && <IconButton icon={<Pencil />} label={translate("rooms.rename", { name })} onClick={onRename} />}
          {id &&
            (isSelf ? (
              <Button onClick={() => setConfirming(true)}>{removeLabel}</Button>
            ) : (
              <IconButton
                icon={<UserMinus />}
                label={`${removeLabel} ${name}`}
                hint={removeLabel}
                onClick={() => setConfirming(true)}
              />
            ))}
        </span>
      )}
      {isConfirming && (
        <ModalShell
          open
          title={isSelf ? translate("rooms.leaveTitle") : translate("rooms.removeTitle", { name })}
          body={translate(
            isSelf ? "rooms.leaveBody" : kind === "person" ? "rooms.removePersonBody" : "rooms.removeAgentBody",
          )}
          confirmLabel={removeLabel}
          onCancel={() => setConfirming(false)}
          onConfirm={removeMember}
        />
      )}
    </li>
  );
}
