import { ChevronDown, SquareCode, SquarePen } from "lucide-react";
import { type KeyboardEvent, type RefObject, useRef } from "react";
import { IconButton } from "@/ui";
import { classNames } from "@/ui/class-names";
import { useEditorState } from "../session-context";
import { useAgentChat, useAgentState, useCurrentChoice } from "./chat/agent-chat";
import { engineDisplayName } from "./chat/choice";
import { startNewChat } from "./chat/new-chat";
import { openChatInCode } from "./chat/open-in-code";
import { type AgentRow, chatTitle, isWaitingForUser } from "./chat/rows";
import { PromptComposer } from "./composer/prompt-composer";
import { AgentRowView } from "./messages/agent-row";
import { BuildProgressCard, NudgeCard, RunStatus } from "./run-status";
import { useFollowedEnd } from "./use-followed-end";
import { useTypingAfterClick } from "./use-typing-after-click";

/** The prompt bar at the bottom of the canvas, with the conversation with the design agent above it. */
export function AgentPanel() {
  const isOpen = useAgentState(({ isExpanded, rows }) => isExpanded && rows.size > 0);
  const isMenuOpen = useEditorState(({ contextMenu }) => contextMenu !== null);
  const panel = useRef<HTMLElement>(null);
  const prompt = useRef<HTMLTextAreaElement>(null);
  useTypingAfterClick(panel, prompt);
  return (
    <section
      ref={panel}
      aria-label="Design agent"
      data-covers-canvas=""
      inert={isMenuOpen} // The canvas's context menu may cover the panel.
      // In a narrow window, the panel is as wide as the canvas, so limit it to half of the height. In a low one, that
      // would leave no room for the conversation, and so for the buttons of its requests.
      className="absolute bottom-5 left-1/2 flex max-h-[min(35rem,100dvh-11.25rem)] max-xl:max-h-[min(35rem,max(50dvh,16rem),100dvh-6.5rem)] w-[min(40rem,100%-3rem)] -translate-x-1/2 flex-col overflow-clip rounded-xl bg-card text-ink shadow-md"
      onKeyDown={blockCanvasShortcuts}
    >
      {isOpen && (
        <>
          <ChatHeader prompt={prompt} />
          <Conversation />
        </>
      )}
      <div className={classNames("min-h-0 overflow-y-auto", isOpen && "border-t")}>
        <PromptComposer isOpen={isOpen} field={prompt} />
      </div>
    </section>
  );
}

/**
 * Stops key presses in the panel from reaching the canvas, where Delete would delete the selected layers. Shortcuts
 * with Ctrl or Cmd, such as undo, are still passed on.
 */
function blockCanvasShortcuts(event: KeyboardEvent): void {
  if (!event.ctrlKey && !event.metaKey) event.stopPropagation();
}

function ChatHeader({ prompt }: { readonly prompt: RefObject<HTMLTextAreaElement | null> }) {
  const chat = useAgentChat();
  const title = useAgentState(({ rows }) => chatTitle(rows));
  const project = useAgentState((state) => state.project);
  const isRunning = useAgentState(({ run }) => run !== null);
  const choice = useCurrentChoice();
  const openNewChat = () => {
    startNewChat(chat);
    prompt.current?.focus(); // The button disappears, and the next letters would be shortcuts of the canvas.
  };
  const runsOn = choice && [engineDisplayName(choice.engine), choice.model.label, choice.thinking?.label];
  return (
    <header className="flex flex-none items-center gap-1 border-b py-1.5 pr-2 pl-4">
      <div className="min-w-0 flex-1">
        <h2 className="truncate font-medium">{title}</h2>
        <p className="truncate text-ink-secondary text-sm">{runsOn?.filter(Boolean).join(" · ")}</p>
      </div>
      {project?.name && (
        <span
          title="The Orvane project these agents run in, the same as Orvane Code's: its connectors work here"
          className="max-w-40 truncate rounded-full border px-2.5 text-ink-secondary text-sm leading-5.5"
        >
          {project.name}
        </span>
      )}
      {chat.bridge.openInCode && (
        <IconButton icon={<SquareCode />} label="Open in Orvane Code" onClick={() => void openChatInCode(chat)} />
      )}
      <IconButton icon={<SquarePen />} label="New chat" disabled={isRunning} onClick={openNewChat} />
      <IconButton icon={<ChevronDown />} label="Collapse" onClick={() => chat.agent.set({ isExpanded: false })} />
    </header>
  );
}

function Conversation() {
  const scroller = useRef<HTMLDivElement>(null);
  const rows = useAgentState((state) => state.rows);
  const request = useAgentState(({ run }) => run?.request);
  const isWaiting = useAgentState((state) => isWaitingForUser(state.rows));
  useFollowedEnd(scroller, `${request} ${isWaiting}`);
  return (
    <div
      ref={scroller}
      role="log"
      aria-label="Conversation"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: a scrollable region must be reachable by keyboard
      tabIndex={0}
      // The composer below shrinks only if there is no space for it alone.
      className="min-h-0 flex-[1_9999_0%] overflow-y-auto overscroll-contain -outline-offset-2 [scrollbar-gutter:stable]"
    >
      <div className="py-2">
        {splitIntoChunks([...rows.values()]).map((chunk) => (
          <div
            key={chunk[0]?.id}
            className="space-y-4 px-4 py-2 [contain-intrinsic-block-size:auto_75rem] [content-visibility:auto]"
          >
            {chunk.map((row) => (
              <AgentRowView key={row.id} row={row} />
            ))}
          </div>
        ))}
        {request !== undefined && (
          <div className="space-y-4 px-4 py-2">
            <BuildProgressCard />
            <NudgeCard />
            <RunStatus />
          </div>
        )}
      </div>
    </div>
  );
}

const CHUNK_SIZE = 20;

/** Splits the rows into chunks. While a reply grows, the browser then lays out only the visible chunks. */
function splitIntoChunks(rows: readonly AgentRow[]): readonly (readonly AgentRow[])[] {
  const count = Math.ceil(rows.length / CHUNK_SIZE);
  return Array.from({ length: count }, (_, index) => rows.slice(index * CHUNK_SIZE, (index + 1) * CHUNK_SIZE));
}
