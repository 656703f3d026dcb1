import { moveCaretToEnd } from "@shared/input/move-caret-to-end";
import { onFirstClick } from "@shared/input/repeated-input";
import { ArrowUp, ImagePlus, MessageSquare, Square, SquareCode, X, Zap } from "lucide-react";
import { type ClipboardEvent, type DragEvent, type KeyboardEvent, type RefObject, useEffect, useRef } from "react";
import { shouldPasteText } from "@/lib/attachments/clipboard-images";
import { isImeComposing } from "@/lib/keyboard/composition";
import { isSendKey } from "@/lib/keyboard/send-key";
import { Button, IconButton, useFilePicker } from "@/ui";
import { showHint } from "../../actions/editor";
import { useEditorState } from "../../session-context";
import { type AgentChat, useAgentChat, useAgentState, useCurrentChoice } from "../chat/agent-chat";
import { engineDisplayName } from "../chat/choice";
import { refreshEngines } from "../chat/engines";
import { attachImages } from "../chat/images";
import { pickAgentChoice, setAutoMode } from "../chat/new-chat";
import { openChatInCode } from "../chat/open-in-code";
import { ATTACHABLE_TYPES, MAX_ATTACHMENTS, readImageFiles } from "../chat/prompt-images";
import { sendDraft, stopTurn } from "../chat/turns";
import { DesignModelPicker } from "../pickers/model-picker";
import { DesignThinkingMenu } from "../pickers/thinking-menu";
import { RunStatus } from "../run-status";
import { SelectionChip } from "./selection-chip";

interface PromptComposerProps {
  /** Whether the conversation is shown above the prompt. */
  readonly isOpen: boolean;
  readonly field: RefObject<HTMLTextAreaElement | null>;
}

/** The field and toolbar for prompts to the agent. */
export function PromptComposer({ isOpen, field }: PromptComposerProps) {
  const chat = useAgentChat();
  const hasNoEngine = useAgentState(({ engines }) => engines?.length === 0);
  useAskFocus(chat, field);
  // A button that removes something disappears with it, and the next letters would be shortcuts of the canvas.
  const focusField = () => field.current?.focus();

  function attach(files: Iterable<File>) {
    attachFiles(chat, [...files]);
    focusField();
  }
  function handleDrop(event: DragEvent) {
    if (event.dataTransfer.files.length === 0) return;
    event.preventDefault();
    attach(event.dataTransfer.files);
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: dropping files is an extra to the attach button
    <div
      className="flex flex-none flex-col gap-1.5 p-2"
      onDragOver={(event) => event.dataTransfer.types.includes("Files") && event.preventDefault()}
      onDrop={handleDrop}
    >
      <Attachments onRemove={focusField} />
      {hasNoEngine ? (
        <p className="px-2 py-1 text-ink-secondary">
          Install Claude Code on this computer to prompt here. Any agent can also edit the design's files directly.
        </p>
      ) : (
        <>
          <SelectionChip onRemove={focusField} />
          <PromptField field={field} onAttach={attach} />
          <Toolbar isOpen={isOpen} field={field} onAttach={attach} />
        </>
      )}
    </div>
  );
}

/** Focuses the prompt when the user chooses "Ask the agent about this", and adds the selection to it again. */
function useAskFocus({ agent }: AgentChat, field: RefObject<HTMLTextAreaElement | null>): void {
  const signal = useEditorState(({ askFocus }) => askFocus);
  const seen = useRef(signal);
  useEffect(() => {
    if (signal === seen.current) return;
    seen.current = signal;
    agent.set({ droppedContext: null });
    field.current?.focus();
  }, [signal, agent, field]);
}

function attachFiles(chat: AgentChat, files: readonly File[]): void {
  readImageFiles(files)
    .catch(() => Promise.reject(new Error("Those pictures couldn't be read")))
    .then((images) => {
      if (images.length < files.length) showHint(chat, "The agent takes PNG, JPEG, WebP and GIF pictures up to 5 MB");
      attachImages(chat, images);
    })
    .catch((error: Error) => showHint(chat, error.message));
}

function Attachments({ onRemove }: { readonly onRemove: () => void }) {
  const { agent } = useAgentChat();
  const images = useAgentState(({ draft }) => draft.images);
  if (images.length === 0) return null;
  const removeImage = (index: number) => {
    const { draft } = agent.get();
    agent.set({ draft: { ...draft, images: draft.images.toSpliced(index, 1) } });
    onRemove();
  };
  return (
    <ul className="flex flex-wrap gap-2 px-1 pt-1">
      {images.map(({ preview, name }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the same picture may be attached twice
        <li key={index} className="relative">
          <img src={preview} alt={name} className="size-14 rounded-md border object-cover" />
          <button
            type="button"
            aria-label={`Remove ${name}`}
            className="absolute -top-1.5 -right-1.5 grid size-5 place-items-center rounded-full bg-raised shadow-sm transition-colors hover:bg-raised-hover"
            onClick={onFirstClick(() => removeImage(index))}
          >
            <X className="size-3" />
          </button>
        </li>
      ))}
    </ul>
  );
}

interface PromptFieldProps {
  readonly field: RefObject<HTMLTextAreaElement | null>;
  readonly onAttach: (files: Iterable<File>) => void;
}

function PromptField({ field, onAttach }: PromptFieldProps) {
  const chat = useAgentChat();
  const { agent } = chat;
  const text = useAgentState(({ draft }) => draft.text);
  const hasRows = useAgentState(({ rows }) => rows.size > 0);
  const choice = useCurrentChoice();
  useEffect(() => moveCaretToEnd(field.current), [field]);

  function handleKeyDown(event: KeyboardEvent<HTMLTextAreaElement>) {
    if (isImeComposing(event.nativeEvent)) return;
    if (event.key === "Escape") {
      event.stopPropagation(); // Otherwise the canvas would also select the parent layer.
      event.currentTarget.blur();
    }
    if (!isSendKey(event.nativeEvent)) return;
    event.preventDefault();
    void sendDraft(chat);
  }
  function handlePaste(event: ClipboardEvent) {
    const { files } = event.clipboardData;
    if (files.length === 0 || shouldPasteText(event.clipboardData)) return;
    event.preventDefault();
    onAttach(files);
  }
  const [engineName] = choice ? engineDisplayName(choice.engine).split(" · ") : [];
  const placeholder = hasRows ? `Reply to ${engineName}…` : "Ask the agent to design or change something…";
  return (
    <textarea
      ref={field}
      aria-label="Prompt"
      rows={1}
      placeholder={choice ? placeholder : ""}
      value={text}
      className="field-sizing-content max-h-40 min-h-6 w-full resize-none bg-transparent px-2 py-0.5 leading-5 outline-none placeholder:text-ink-secondary"
      onChange={({ target }) => agent.set({ draft: { ...agent.get().draft, text: target.value } })}
      onFocus={() => agent.get().rows.size > 0 && agent.set({ isExpanded: true })}
      onKeyDown={handleKeyDown}
      onPaste={handlePaste}
    />
  );
}

function Toolbar({ isOpen, field, onAttach }: PromptFieldProps & { readonly isOpen: boolean }) {
  const chat = useAgentChat();
  const [openPicker, picker] = useFilePicker(onAttach, { accept: ATTACHABLE_TYPES.join(","), multiple: true });
  const engines = useAgentState((state) => state.engines) ?? [];
  const isAuto = useAgentState((state) => state.isAuto);
  const isRunning = useAgentState(({ run }) => run !== null);
  const isStopping = useAgentState(({ run }) => run !== null && (run.isEnding || run.stopping !== null));
  const isContinued = useAgentState(({ session }) => session !== null);
  const isFull = useAgentState(({ draft }) => draft.images.length >= MAX_ATTACHMENTS);
  const hasText = useAgentState(({ draft }) => draft.text.trim() !== "");
  const hasRows = useAgentState(({ rows }) => rows.size > 0);
  const choice = useCurrentChoice();

  return (
    <div className="flex min-w-0 items-center gap-0.5 max-[950px]:flex-wrap max-[950px]:justify-end">
      {picker}
      <IconButton
        icon={<ImagePlus />}
        label="Attach images"
        hint="Attach images (or paste or drop them here)"
        disabled={isFull}
        onClick={openPicker}
      />
      {chat.bridge.openInCode && !isOpen && (
        <IconButton
          icon={<SquareCode />}
          label="Open in Orvane Code"
          hint={isContinued ? "Open this chat in Orvane Code" : "Start a chat on this design in Orvane Code"}
          onClick={() => void openChatInCode(chat)}
        />
      )}
      {hasRows && !isOpen && (
        <Button
          variant="plain"
          title="Show the chat"
          icon={<MessageSquare />}
          onClick={() => chat.agent.set({ isExpanded: true })}
        >
          Chat
        </Button>
      )}
      <div className="min-w-0 flex-1 px-1.5">{isRunning && !isOpen && <RunStatus />}</div>
      {choice?.engine.canAuto && (
        <Button
          variant="plain"
          icon={<Zap className="size-3.5" />}
          aria-pressed={isAuto}
          // A turn keeps the mode that it started in.
          disabled={isRunning}
          title={autoHint(isAuto, isRunning)}
          className="px-2! font-normal! aria-pressed:text-accent-text"
          onClick={() => setAutoMode(chat, !isAuto)}
        >
          Auto
        </Button>
      )}
      {choice && (
        <>
          <DesignThinkingMenu
            levels={choice.levels}
            current={choice.thinking}
            disabled={isRunning}
            onPick={(level) => pickAgentChoice(chat, choice.engine.id, choice.model.id, level)}
          />
          <DesignModelPicker
            engines={engines}
            choice={choice}
            disabled={isRunning}
            onOpen={() => void refreshEngines(chat)}
            onPick={(engine, model) => pickAgentChoice(chat, engine, model)}
          />
        </>
      )}
      {isRunning ? (
        <IconButton
          icon={<Square className="size-3 fill-current" />}
          label="Stop"
          variant="raised"
          disabled={isStopping}
          className="ms-1 rounded-md"
          onClick={onFirstClick(() => stopTurn(chat))}
        />
      ) : (
        <IconButton
          icon={<ArrowUp />}
          label="Send"
          variant="accent"
          disabled={!hasText || !choice}
          className="ms-1 rounded-md"
          onClick={onFirstClick(() => {
            void sendDraft(chat);
            field.current?.focus(); // The Stop button replaces this one, and typing a space would press it.
          })}
        />
      )}
    </div>
  );
}

function autoHint(isAuto: boolean, isRunning: boolean): string {
  if (isRunning) {
    return isAuto
      ? "Auto is on: the agent works without asking first. Stop it to have it ask."
      : "Auto can be switched on when the agent has finished";
  }
  return isAuto
    ? "Auto is on: the agent works without asking first. Click to have it ask."
    : "Auto: let the agent work without asking first (commands, files, the web)";
}
