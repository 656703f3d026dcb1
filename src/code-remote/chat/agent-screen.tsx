import type { IdeAgentSummary } from "@shared/code-remote/records";
import { Check, ChevronDown, Files, Square } from "lucide-react";
import { useEffect, useMemo, useRef, useState } from "react";
import { useObservable } from "@/lib/observable/observable";
import { useDocumentVisible } from "@/lib/page-visibility/page-visibility";
import { pollInTurn } from "@/lib/polling/poll-in-turn";
import { BottomSheet, Button, Chip, IconButton, ListRow } from "@/ui";
import { isAgentActive } from "../agents/agent-groups";
import { AgentStatusDot, agentPlace, agentStatusText } from "../agents/agent-status";
import { RemoteNotice } from "../parts/remote-notice";
import { IdeScreenHeader } from "../parts/screen-header";
import { IdeRequestCard } from "../requests/request-card";
import { filesOfChat } from "../transcript/chat-files";
import { IdeFileChip } from "../transcript/file-chip";
import { IdeTranscript } from "../transcript/transcript";
import { IdeFileViewer } from "../viewer/file-viewer";
import type { IdeViewerTarget } from "../viewer/viewer-target";
import { chatForScreen, type IdeAgentChat } from "./agent-chat";
import { IdeComposer } from "./composer";
import { ConnectionText } from "./connection-text";
import { IdeFileOpener } from "./file-opener";
import { OutgoingMessage } from "./outgoing-message";
import { useFollowEnd } from "./use-follow-end";

const IDE_POLL_MS = 6000;
const IDE_FAST_POLL_MS = 2000;

export interface IdeAgentScreenProps {
  /** The chat's summary at the time when the user picked it. */
  readonly agent: IdeAgentSummary;
  readonly onBack: () => void;
  readonly onClose: () => void;
}

/**
 * One shared chat of Orvane Code, updated live. Use the agent's id as the React key, because the component's state
 * belongs to one chat.
 */
export function IdeAgentScreen({ agent: picked, onBack, onClose }: IdeAgentScreenProps) {
  const [chat] = useState(() => chatForScreen(picked));
  const [opener] = useState(() => new IdeFileOpener(chat));
  const state = useObservable(chat.state);
  const { target } = useObservable(opener.viewer);
  const { detail, failure, outgoing, isBusy, answering, notice, seen } = state;
  const { agent } = chat;
  const isActive = isAgentActive(agent.status);
  useChatPolling(chat, isActive, failure?.repair === true);

  const scroller = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  useFollowEnd(scroller, content, outgoing?.state === "sending" && outgoing);

  const [openSheet, setOpenSheet] = useState<"files" | "modes">();
  const closeSheet = () => setOpenSheet(undefined);
  const items = detail?.items;
  const files = useMemo(() => filesOfChat(items ?? []), [items]);
  const place = agentPlace(agent) || agent.cwd;
  return (
    <>
      <IdeScreenHeader
        title={agent.title || "Untitled chat"}
        subtitle={
          <>
            <ConnectionText state={state} />
            {place && ` · ${place}`}
          </>
        }
        onBack={onBack}
        onClose={onClose}
      >
        {isActive && (
          <Button
            className="rounded-full! bg-danger-tint! px-3! text-danger text-sm"
            icon={<Square className="size-3 fill-current" />}
            disabled={isBusy}
            onClick={() => void chat.runCommand({ kind: "cancel" })}
          >
            Stop
          </Button>
        )}
        {files.length > 0 && (
          <span className="relative">
            <IconButton
              icon={<Files />}
              label={`Files (${files.length})`}
              className="rounded-full!"
              onClick={() => setOpenSheet("files")}
            />
            <span
              aria-hidden="true"
              className="pointer-events-none absolute top-0.5 right-0.5 grid h-4 min-w-4 place-items-center rounded-full bg-raised-hover px-1 font-mono text-2xs"
            >
              {files.length}
            </span>
          </span>
        )}
      </IdeScreenHeader>
      {failure && (
        <div className="px-2 pt-2">
          <RemoteNotice tone="warn" text={failure.message} />
        </div>
      )}
      <div ref={scroller} className="min-h-0 flex-1 overflow-y-auto overscroll-contain">
        <div ref={content} className="flex flex-col gap-4 px-4 py-4">
          {detail?.truncated && (
            <p className="text-center text-ink-secondary text-sm">Earlier messages are on the computer.</p>
          )}
          {!detail && !failure && <p className="py-8 text-center text-ink-secondary">Loading…</p>}
          {items && <IdeTranscript items={items} seen={seen} isActive={isActive} actions={opener} />}
          {agent.pending.map((request) => (
            <IdeRequestCard
              key={request.id}
              request={request}
              isBusy={isBusy || answering === request.id}
              onAnswer={chat.answerRequest}
              onAnswers={chat.answerQuestions}
            />
          ))}
          {outgoing && <OutgoingMessage message={outgoing} />}
          <StatusLine agent={agent} onChangeMode={() => setOpenSheet("modes")} />
        </div>
      </div>
      {notice && (
        <div className="px-2 pb-2">
          <RemoteNotice tone="plain" text={notice} />
        </div>
      )}
      <IdeComposer chat={chat} isBusy={isBusy} />
      <BottomSheet open={openSheet === "files"} title="Files in this chat" onClose={closeSheet}>
        <div className="flex flex-col gap-2 px-2 pb-2">
          {files.map((path) => (
            <IdeFileChip
              key={path}
              path={path}
              onOpen={() => {
                closeSheet();
                opener.onOpenFile(path);
              }}
            />
          ))}
          <p className="px-1 py-1 text-ink-secondary text-sm">Files open from this chat's folder on your computer.</p>
        </div>
      </BottomSheet>
      <BottomSheet open={openSheet === "modes"} title="Approvals for this chat" onClose={closeSheet}>
        <fieldset disabled={isBusy} className="min-w-0 disabled:opacity-45">
          {agent.modes?.map(({ id, label }) => {
            const isCurrent = id === agent.mode?.id;
            const selectMode = () => {
              closeSheet();
              if (!isCurrent) void chat.runCommand({ kind: "mode", modeId: id });
            };
            return (
              <ListRow key={id} label={label} active={isCurrent} onClick={selectMode}>
                {isCurrent && <Check className="text-accent-text" />}
              </ListRow>
            );
          })}
        </fieldset>
        <p className="px-3 py-2 text-ink-secondary text-sm">Changes the mode on your computer too.</p>
      </BottomSheet>
      {target && <IdeFileViewer key={viewerKey(target)} target={target} onClose={opener.closeViewer} />}
    </>
  );
}

/** Polls the open chat, and marks its items as seen. */
function useChatPolling(chat: IdeAgentChat, isActive: boolean, needsPairing: boolean): void {
  useEffect(() => {
    if (needsPairing) return undefined;
    return pollInTurn(async () => {
      await chat.load();
      return isActive ? IDE_FAST_POLL_MS : IDE_POLL_MS;
    });
  }, [chat, isActive, needsPairing]);
  const isVisible = useDocumentVisible();
  useEffect(() => (isVisible ? () => chat.markSeen() : undefined), [chat, isVisible]);
  useEffect(() => {
    chat.open();
    return () => chat.close();
  }, [chat]);
}

interface StatusLineProps {
  readonly agent: IdeAgentSummary;
  readonly onChangeMode: () => void;
}

function StatusLine({ agent, onChangeMode }: StatusLineProps) {
  const { mode, modes = [] } = agent;
  return (
    <div className="flex min-h-8 flex-wrap items-center gap-2 text-ink-secondary text-sm">
      <AgentStatusDot agent={agent} className="size-2!" />
      <span role="status">{agentStatusText(agent)}</span>
      {mode && modes.length > 1 && (
        <Chip outlined aria-haspopup="dialog" onClick={onChangeMode}>
          {mode.label}
          <ChevronDown className="size-3" />
        </Chip>
      )}
      {mode && modes.length <= 1 && <span title="Approvals follow this mode, set on the computer">· {mode.label}</span>}
    </div>
  );
}

function viewerKey(target: IdeViewerTarget): string {
  switch (target.kind) {
    case "media":
      return target.ref.id;
    case "url":
      return target.url;
    default:
      return `${target.kind} ${target.name}`;
  }
}
