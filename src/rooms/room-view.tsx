import { useRef, useState } from "react";
import { FindInThread, PinnedMessageBar, useFindShortcut } from "@/chat";
import { Composer } from "@/composer";
import { pendingApprovals } from "@/lib/approvals/approval-request";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import type { Group } from "@/lib/records/group";
import { useCloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { useAppStore, useDispatch } from "@/store";
import { GroupCallMount } from "@/voice";
import { InstructionsRow } from "./instructions-row";
import { OlderRoomDock } from "./older-room-dock";
import { PhoneRoomBar } from "./phone/phone-room-bar";
import { RoomHeader } from "./room-header";
import { RoomTranscript } from "./room-transcript";
import { RoomSetupCard } from "./setup/room-setup-card";
import { isSetupPending } from "./setup/setup-pending";

export interface RoomViewProps {
  readonly group: Group;
}

/** The screen of a group chat: header, instructions, transcript and composer. Key it by group. */
export function RoomView({ group }: RoomViewProps) {
  const { id: groupId, threadId, messages = [] } = group;
  const dispatch = useDispatch();
  const isPhone = useIsPhoneLayout();
  const isOlder = useCloudRoomsEnabled();
  const members = useAppStore(({ bots }) =>
    group.memberIds.flatMap((memberId) => bots.find(({ id }) => id === memberId) ?? []),
  );
  const isChangeable = !isOlder && !isRemoteClient();
  const isSettingUp = isChangeable && isSetupPending(group);
  const [findThreadId, setFindThreadId] = useState<string>();
  const isFindOpen = findThreadId === threadId;
  const findField = useRef<HTMLInputElement>(null);
  useFindShortcut(() => {
    setFindThreadId(threadId);
    findField.current?.focus();
    findField.current?.select();
  });
  return (
    <main className="relative flex h-full min-w-0 flex-1 flex-col [--line:var(--color-hairline)]">
      <RoomHeader
        group={group}
        members={members}
        isSettingUp={isSettingUp}
        isFindOpen={isFindOpen}
        onFind={() => setFindThreadId(isFindOpen ? undefined : threadId)}
      />
      {isPhone && isChangeable && !isSettingUp && !group.dm && <PhoneRoomBar group={group} members={members} />}
      {isFindOpen && <FindInThread field={findField} threadId={threadId} onClose={() => setFindThreadId(undefined)} />}
      {!isSettingUp && <InstructionsRow group={group} isReadOnly={!isChangeable} isOlder={isOlder} />}
      <PinnedMessageBar
        threadId={threadId}
        messageId={group.pinnedMessageId}
        botName={translate("room.aBot")}
        transcript={messages}
        onUnpin={isOlder ? undefined : () => dispatch({ type: "patchGroup", groupId, patch: { pinnedMessageId: "" } })}
      />
      {isSettingUp ? (
        <RoomSetupCard group={group} members={members} />
      ) : (
        <RoomTranscript key={threadId} group={group} members={members} isPhone={isPhone} />
      )}
      <div className="composer-dock mx-auto grid w-full max-w-184 flex-none gap-2 px-4 pt-2 pb-[max(env(safe-area-inset-bottom),1rem)]">
        {/* A bot that had asked for something before still needs its answer. */}
        {isOlder && pendingApprovals(messages).length === 0 ? (
          <OlderRoomDock group={group} />
        ) : (
          <Composer key={threadId} group={group} members={members} locked={isSettingUp} />
        )}
      </div>
      <GroupCallMount group={group} members={members} />
    </main>
  );
}
