import { parseWebhookTask } from "@shared/triggers/webhook-prompt";
import { parseCallTranscript } from "@shared/voice/call-transcript";
import { type CSSProperties, useCallback, useMemo, useRef, useState } from "react";
import { Composer } from "@/composer";
import { extractAttachmentTags } from "@/lib/attachments/attachment-tags";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { botDraftId } from "@/lib/drafts/draft";
import { keepComposerFocus } from "@/lib/drafts/focus-composer";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { useSimpleMode } from "@/lib/layout/simple-mode";
import type { Bot } from "@/lib/records/bot";
import type { MentionPeer } from "@/lib/references/mentions";
import { activeBranch } from "@/lib/threads/active-branch";
import { taskView } from "@/lib/threads/task-view";
import { mascotGradient } from "@/mascot/colors";
import { parseRoomPrompt } from "@/rooms";
import { useAppStore, useDispatch } from "@/store";
import { useShowsToolCalls } from "@/store/use-shows-tool-calls";
import { FaceToFaceTip, VoiceCallMount } from "@/voice";
import { BotTranscript } from "./bot-transcript";
import { Celebration } from "./celebration/celebration";
import { type ChatThread, ChatThreadContext } from "./chat-thread";
import { SelectionNote } from "./comment/selection-note";
import { FindInThread } from "./find/find-in-thread";
import { useFindShortcut } from "./find/use-find-shortcut";
import { ChatHeader } from "./header/chat-header";
import { PinnedMessageBar } from "./header/pinned-message-bar";
import { ThreadLocationLine } from "./header/thread-location-line";
import { lastUserMessage } from "./last-messages";
import { OpeningThread } from "./opening-thread";
import { RoutineRunBanner } from "./routines/routine-run-banner";
import { BackgroundActivityBar } from "./switcher/background-activity-bar";
import { VerificationRun } from "./tools/run/verification-run-view";

export interface BotChatViewProps {
  readonly bot: Bot;
}

/** The chat screen for a bot's current thread: header, transcript and composer. */
export function BotChatView({ bot }: BotChatViewProps) {
  const view = taskView(bot);
  const { id: botId, threadId, messages, activeLeafId } = view;
  const transcript = useMemo(() => activeBranch({ messages, activeLeafId }), [messages, activeLeafId]);
  const threadKey = useThreadKey(botId, threadId);
  const [findKey, setFindKey] = useState<number>();
  const isFindOpen = findKey === threadKey;
  const findField = useRef<HTMLInputElement>(null);
  useFindShortcut(() => {
    setFindKey(threadKey);
    findField.current?.focus();
    findField.current?.select();
  });
  const [edited, setEdited] = useState<{ readonly threadKey: number; readonly messageId?: string }>();
  const startEdit = useCallback(
    (messageId?: string) =>
      // An editor closes when the backend accepts its text. The user may have opened another thread by then, whose
      // editor must stay open.
      setEdited((known) => (messageId || known?.threadKey === threadKey ? { threadKey, messageId } : known)),
    [threadKey],
  );
  const question = lastUserMessage(transcript);
  const canEditLast = question !== undefined && view.activity === "idle" && isEditableText(question.text);
  const isPhone = useIsPhoneLayout();
  const isLocal = !isRemoteClient();
  const dispatch = useDispatch();
  const thread = useChatThreadOf(view, isPhone, startEdit);

  const [, colour] = mascotGradient(bot.color);
  const line: CSSProperties & { "--line": string } = { "--line": `color-mix(in oklab, ${colour} 48%, transparent)` };
  return (
    <main ref={keepComposerFocus} className="relative flex h-full min-w-0 flex-1 flex-col" style={line}>
      <OpeningThread botId={botId}>
        <Celebration key={`celebration of ${threadKey}`} last={transcript.at(-1)} />
        <ChatHeader
          key={`header of ${botId}`}
          bot={view}
          transcript={transcript}
          threadKey={threadKey}
          isPhone={isPhone}
          isFindOpen={isFindOpen}
          onFind={() => setFindKey(isFindOpen ? undefined : threadKey)}
        />
        <ThreadLocationLine
          threadId={threadId}
          execution={view.tasks.find((task) => task.threadId === threadId)?.execution}
        />
        <BackgroundActivityBar bot={view} />
        {isFindOpen && <FindInThread field={findField} threadId={threadId} onClose={() => setFindKey(undefined)} />}
        <RoutineRunBanner botId={botId} threadId={threadId} />
        <PinnedMessageBar
          threadId={threadId}
          messageId={view.pinnedMessageId}
          botName={view.name}
          transcript={transcript}
          hasMore={view.hasMore}
          onUnpin={() => dispatch({ type: "updateTask", botId, threadId, patch: { pinnedMessageId: "" } })}
        />
        {!isPhone && <SelectionNote key={`comment in ${threadKey}`} messages={transcript} botName={view.name} />}
        <ChatThreadContext value={thread}>
          <BotTranscript
            key={threadKey}
            bot={view}
            transcript={transcript}
            editedId={edited?.threadKey === threadKey ? edited.messageId : undefined}
          />
        </ChatThreadContext>
        <div className="composer-dock mx-auto grid w-full max-w-184 flex-none gap-2 px-4 pt-2 pb-[max(env(safe-area-inset-bottom),1rem)]">
          <VerificationRun bot={view} />
          <Composer
            key={bot.id}
            bot={bot}
            onEditLast={canEditLast ? () => startEdit(question.id) : undefined}
            live={isPhone && isLocal && <FaceToFaceTip bot={bot} />}
          />
        </div>
      </OpeningThread>
      <VoiceCallMount key={`hands-free call with ${botId}`} bot={bot} />
    </main>
  );
}

function useChatThreadOf(
  { id: botId, threadId, name: botName }: Bot,
  isPhone: boolean,
  startEdit: (messageId?: string) => void,
): ChatThread {
  const peers = useMentionPeers(botId);
  const isSimple = useSimpleMode();
  const showsToolCalls = useShowsToolCalls();
  return useMemo(
    () => ({
      botId,
      threadId,
      botName,
      draftId: botDraftId(botId, threadId),
      peers,
      showsToolCalls,
      isSimple,
      isPhone,
      startEdit,
    }),
    [botId, threadId, botName, peers, showsToolCalls, isSimple, isPhone, startEdit],
  );
}

/** Whether a user message can be edited: it must have no attachments and must not have been generated by the app. */
function isEditableText(text: string): boolean {
  const { images, files } = extractAttachmentTags(text);
  const isWritten = parseWebhookTask(text) ?? parseCallTranscript(text) ?? parseRoomPrompt(text);
  return !isWritten && images.length + files.length === 0;
}

/**
 * A React key that changes with the open thread. It stays the same when a bot's empty thread gets its id from the first
 * message, so that nothing remounts then.
 */
function useThreadKey(botId: string, threadId: string): number {
  const [shown, setShown] = useState({ botId, threadId, key: 0, lastId: "" });
  if (shown.botId === botId && shown.threadId === threadId) return shown.key;
  // If creating the thread fails, the view returns from the empty thread to the previous one, which needs a new key.
  const isSameThread = shown.botId === botId && shown.threadId === "" && threadId !== shown.lastId;
  const next = { botId, threadId, key: isSameThread ? shown.key : shown.key + 1, lastId: shown.threadId };
  setShown(next);
  return next.key;
}

/**
 * The other bots, for mentions. Selecting them as JSON keeps the list's identity stable, although bot records change
 * with every message.
 */
function useMentionPeers(botId: string): readonly MentionPeer[] {
  const written = useAppStore(({ bots }) =>
    JSON.stringify(bots.filter(({ id }) => id !== botId).map(({ name, color, hidden }) => ({ name, color, hidden }))),
  );
  return useMemo((): readonly MentionPeer[] => JSON.parse(written), [written]);
}
