import { useRef, useState } from "react";
import { FindInThread, PinnedMessageBar, useFindShortcut } from "@/chat";
import { Composer } from "@/composer";
import { pendingApprovals } from "@/lib/approvals/approval-request";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { keepComposerFocus } from "@/lib/drafts/focus-composer";
import { translate } from "@/lib/language/translate";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import type { Group } from "@/lib/records/group";
import { useCloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { useAppStore, useDispatch } from "@/store";
import { GroupCallMount } from "@/voice";
import { GroupHeader } from "./group-header";
import { GroupTranscript } from "./group-transcript";
import { InstructionsRow } from "./instructions-row";
import { OlderGroupDock } from "./older-group-dock";
import { PhoneGroupBar } from "./phone/phone-group-bar";
import { GroupSetupCard } from "./setup/group-setup-card";
import { isGroupSetupPending } from "./setup/setup-pending";

export interface GroupChatViewProps {
  readonly group: Group;
}

/**
 * The screen of a group chat: header, instructions, transcript and composer. Use the group's id as the React key,
 * because the screen's state belongs to one group.
 */
export function GroupChatView({ group }: GroupChatViewProps) {
  const { id: groupId, threadId, messages = [] } = group;
  const dispatch = useDispatch();
  const isPhone = useIsPhoneLayout();
  const isOlder = useCloudRoomsEnabled();
  const members = useAppStore(({ bots }) =>
    group.memberIds.flatMap((memberId) => bots.find(({ id }) => id === memberId) ?? []),
  );
  const hasBots = useAppStore(({ bots }) => bots.length > 0); // also false until the bots have loaded
  const isChangeable = !isOlder && !isRemoteClient();
  const isSettingUp = isChangeable && isGroupSetupPending(group);
  const [findThreadId, setFindThreadId] = useState<string>();
  const isFindOpen = findThreadId === threadId;
  const findField = useRef<HTMLInputElement>(null);
  useFindShortcut(() => {
    setFindThreadId(threadId);
    findField.current?.focus();
    findField.current?.select();
  });
  return (
    <main
      ref={keepComposerFocus}
      className="relative flex h-full min-w-0 flex-1 flex-col [--line:var(--color-hairline)] phone:[--chat-header:11rem]"
    >
      <GroupHeader
        group={group}
        members={members}
        isSettingUp={isSettingUp}
        isFindOpen={isFindOpen}
        onFind={() => setFindThreadId(isFindOpen ? undefined : threadId)}
      />
      {isPhone && isChangeable && !isSettingUp && !group.dm && <PhoneGroupBar group={group} members={members} />}
      {isFindOpen && <FindInThread field={findField} threadId={threadId} onClose={() => setFindThreadId(undefined)} />}
      {!isSettingUp && <InstructionsRow group={group} isReadOnly={!isChangeable} isOlder={isOlder} />}
      <PinnedMessageBar
        threadId={threadId}
        messageId={group.pinnedMessageId}
        botName={translate("room.aBot")}
        transcript={messages}
        hasMore={group.hasMore}
        onUnpin={isOlder ? undefined : () => dispatch({ type: "patchGroup", groupId, patch: { pinnedMessageId: "" } })}
      />
      {isSettingUp ? (
        <GroupSetupCard group={group} members={members} />
      ) : (
        <GroupTranscript key={threadId} group={group} members={members} isPhone={isPhone} />
      )}
      <div className="composer-dock mx-auto grid w-full max-w-184 flex-none gap-2 px-4 pt-2 pb-[max(env(safe-area-inset-bottom),1rem)]">
        {/* If the chat has answers, its bots were only removed from it, and nothing is missing. */}
        {hasBots && members.length === 0 && !messages.some(({ from }) => from) && (
          <p className="text-ink-secondary text-sm">{translate("room.members.elsewhere")}</p>
        )}
        {/* Keep the composer of an older chat while a bot waits for an approval, because the user answers it there. */}
        {isOlder && pendingApprovals(messages).length === 0 ? (
          <OlderGroupDock group={group} />
        ) : (
          <Composer key={threadId} group={group} members={members} locked={isSettingUp} />
        )}
      </div>
      <GroupCallMount group={group} members={members} />
    </main>
  );
}
