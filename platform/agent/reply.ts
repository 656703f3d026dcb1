import { reasonOf } from "@shared/errors/reason";
import type { RuntimeError, RuntimeMessage, RuntimeToolPart } from "@shared/runtime/messages";
import { type Conversation, failUnfinishedTool } from "./conversation";
import { splitWords, streamPieces, wordsAndLines } from "./pace";
import type { TokenPrice } from "./settings";
import type { Outcome } from "./step-context";
import { MAX_OUTPUT_LENGTH, type ToolResult } from "./tools/tool";
import { estimateUsage } from "./usage";

/** Minimum time between two output updates of a running tool. */
const OUTPUT_THROTTLE_MS = 250;

export interface ReplySettings {
  readonly model: { readonly providerID: string; readonly modelID: string };
  readonly price?: TokenPrice;
  /** Milliseconds between two streamed words. */
  readonly pause: () => number;
  readonly signal: AbortSignal;
}

/**
 * Writes the agent's reasoning, text and tool calls for one turn. A message holds text and the tool calls that follow
 * it; text after a tool call starts a new message.
 */
export class Reply {
  readonly #conversation: Conversation;
  readonly #settings: ReplySettings;
  #promptID: string | undefined;
  #messageID: string | undefined;
  #hasWorked = false;

  constructor(conversation: Conversation, settings: ReplySettings) {
    this.#conversation = conversation;
    this.#settings = settings;
  }

  /**
   * Sets the user message that the reply answers from now on. Each message of the agent answers only one user message.
   */
  answer(promptID: string | undefined): void {
    if (promptID !== this.#promptID) this.endMessage();
    this.#promptID = promptID;
  }

  /** Streams a status text; fenced blocks in it stream line by line. */
  async report(text: string): Promise<void> {
    await this.#streamText(text, wordsAndLines(text));
  }

  /** Streams a requested text word by word. */
  async streamWords(text: string): Promise<void> {
    await this.#streamText(text, splitWords(text));
  }

  /** Streams a summary message, which replaces the history before it. */
  async summarize(text: string): Promise<void> {
    this.#messageID = this.#conversation.add({ role: "assistant", summary: true, ...this.#settings.model }).info.id;
    await this.report(text);
  }

  /** Streams reasoning. `pause` overrides the default milliseconds between words. */
  async think(text: string, pause?: number): Promise<void> {
    await this.#stream("reasoning", text, splitWords(text), pause === undefined ? this.#settings.pause : () => pause);
  }

  /** Runs a tool call and records its progress and result as a tool part. */
  async runTool(
    tool: string,
    input: Readonly<Record<string, unknown>>,
    use: (call: RunningCall) => Promise<ToolResult>,
  ): Promise<Outcome> {
    this.#hasWorked = true;
    const call = { type: "tool", tool, callID: crypto.randomUUID() } as const;
    const ids = this.#conversation.addPart(this.#message(), { ...call, state: { status: "pending", input } });
    const start = Date.now();
    const running: RuntimeToolPart = { ...ids, ...call, state: { status: "running", input, time: { start } } };
    this.#conversation.changePart(running);
    let timer: NodeJS.Timeout | undefined;
    let newest = "";
    let isOver = false;
    const show = (output: string) => {
      // Ignore late output: background processes of a command may still print after the call has ended.
      if (isOver) return;
      newest = output;
      timer ??= setTimeout(() => {
        timer = undefined;
        this.#conversation.changePartWithoutSaving({ ...running, state: { ...running.state, output: newest } });
      }, OUTPUT_THROTTLE_MS);
    };
    const end = (state: Pick<RuntimeToolPart["state"], "status" | "title" | "output" | "error" | "metadata">) =>
      this.#conversation.changePart({ ...running, state: { ...state, input, time: { start, end: Date.now() } } });
    const setUnapproved = (unapproved: boolean) =>
      this.#conversation.changePart(
        unapproved ? { ...running, state: { ...running.state, metadata: UNAPPROVED } } : running,
      );
    try {
      const result = await use({ show, setUnapproved });
      end({ status: "completed", ...result, output: outputToKeep(result.output) });
      return { ok: true, ...result };
    } catch (thrown) {
      this.#settings.signal.throwIfAborted();
      const error = reasonOf(thrown);
      end({ status: "error", error, ...(thrown instanceof PermissionDenied && { metadata: UNAPPROVED }) });
      if (thrown instanceof PermissionDenied) throw thrown;
      return { ok: false, error };
    } finally {
      isOver = true;
      clearTimeout(timer);
    }
  }

  /** Completes the current message. Unless `isLast` is set, the turn continues in a new message. */
  endMessage(isLast = false): void {
    if (!this.#messageID && !isLast) return;
    const id = this.#message();
    this.#conversation.complete(id, { finish: isLast ? "stop" : "tool-calls", ...this.#usage(id) });
    this.#messageID = undefined;
    this.#hasWorked = false;
  }

  /** Ends the turn with an error; tool calls that are still running fail with the same error. */
  fail(error: RuntimeError): void {
    for (const part of this.#find(this.#message()).parts) {
      const closed = failUnfinishedTool(part, error.data?.message ?? error.name);
      if (closed !== part) this.#conversation.changePart(closed);
    }
    // The error must be on the last message, even if the user has sent another one meanwhile.
    if (this.#conversation.messages.at(-1)?.info.id !== this.#messageID) this.endMessage();
    const id = this.#message();
    this.#conversation.complete(id, { error, ...this.#usage(id) });
  }

  async #streamText(text: string, pieces: readonly string[]): Promise<void> {
    if (this.#hasWorked) this.endMessage();
    await this.#stream("text", text, pieces, this.#settings.pause);
  }

  async #stream(
    type: "text" | "reasoning",
    text: string,
    pieces: readonly string[],
    pause: () => number,
  ): Promise<void> {
    const start = Date.now();
    const messageID = this.#message();
    const ids = this.#conversation.addPart(messageID, { type, text: "", time: { start } });
    await streamPieces(pieces, pause, this.#settings.signal, (piece) =>
      this.#conversation.appendText(messageID, ids.id, piece),
    );
    this.#conversation.changePart({ ...ids, type, text, time: { start, end: Date.now() } });
  }

  #message(): string {
    this.#messageID ??= this.#conversation.add({
      role: "assistant",
      promptID: this.#promptID,
      ...this.#settings.model,
    }).info.id;
    return this.#messageID;
  }

  #find(id: string): RuntimeMessage {
    const message = this.#conversation.messages.find(({ info }) => info.id === id);
    if (!message) throw new Error("The message that was being written is gone");
    return message;
  }

  #usage(id: string) {
    const before = this.#conversation.messages.filter(({ info }) => info.id !== id);
    return estimateUsage(before, this.#find(id), this.#settings.price);
  }
}

function outputToKeep(output: string): string {
  const more = output.length - MAX_OUTPUT_LENGTH;
  return more > 0 ? `${output.slice(0, MAX_OUTPUT_LENGTH)}\n… +${more} characters` : output;
}

/** Reports the progress of a running tool call. */
export interface RunningCall {
  show(output: string): void;
  /** Marks the call as waiting for approval. If the turn ends meanwhile, the call is then not reported as executed. */
  setUnapproved(unapproved: boolean): void;
}

const UNAPPROVED = { unapproved: true };

/** Thrown when the user denies a tool's permission request. */
export class PermissionDenied extends Error {}
