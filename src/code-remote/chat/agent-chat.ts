import type { IdeCommandRequest } from "@shared/code-remote/commands";
import type { IdeAgentDetail, IdeAgentSummary, IdeRequest } from "@shared/code-remote/records";
import { reasonOf } from "@shared/errors/reason";
import { keepInput } from "@/lib/drafts/kept-input";
import { showNotice } from "@/lib/notices/notices";
import { Observable } from "@/lib/observable/observable";
import { haptic } from "@/lib/phone/haptic";
import { type IdeRemoteFailure, readIdeAgent, uploadToIde } from "../relay";
import { answerInputId } from "../requests/answers";
import { ideChatItemKey, indexAfterSeen, keepEqualItems } from "../transcript/transcript-rows";
import { cachedIdeChat, cacheIdeChat } from "./chat-cache";
import {
  type ChatDraft,
  chatDraft,
  endSending,
  MAX_PHOTOS,
  removeReceived,
  returnToDraft,
  type TakenDraft,
  TOO_MANY_PHOTOS,
  takeDraft,
} from "./chat-draft";
import { IDE_RESULT_POLL_DELAYS, type IdeCommandOutcome, runIdeCommand } from "./run-ide-command";

/** The message that was sent last, shown until the transcript holds it. */
export interface IdeOutgoingMessage {
  readonly text: string;
  /** The attached photos as data URLs. */
  readonly photos: readonly string[];
  /** The transcript's revision when the message was sent. Any other revision contains the message. */
  readonly rev: number;
  readonly state: "sending" | "queued" | "delivered";
}

export interface IdeAgentChatState {
  /** The chat's transcript. It comes from the cache until the computer has responded. */
  readonly detail?: IdeAgentDetail;
  /**
   * The `ideChatItemKey` of the last item that the user saw before. Null if the chat had nothing new when it opened.
   */
  readonly seen: string | null;
  /** Whether the computer has been reached since the chat was opened. */
  readonly isLive: boolean;
  readonly failure?: IdeRemoteFailure;
  /** How long ago the computer wrote its state, if that is known. */
  readonly heartbeatAgeMs?: number;
  readonly outgoing?: IdeOutgoingMessage;
  /** Whether a command or a photo is on its way to the computer. */
  readonly isBusy: boolean;
  /** The id of the request whose answer the computer has not accepted yet. */
  readonly answering?: string;
  readonly notice: string;
}

const UNSHARED = "This chat is no longer shared with your phone, or it was deleted on the computer.";

type WithoutAgent<Command> = Command extends IdeCommandRequest ? Omit<Command, "agentId"> : never;

export type IdeChatCommand = WithoutAgent<IdeCommandRequest>;

/** The chats with a message on its way, by agent id. */
const sendingChats = new Map<string, IdeAgentChat>();

/**
 * Returns the chat for a new screen: that of the last screen if its message is still on its way, so that it is shown.
 */
export function chatForScreen(agent: IdeAgentSummary): IdeAgentChat {
  return sendingChats.get(agent.id) ?? new IdeAgentChat(agent);
}

/** One shared chat of Orvane Code, while its screen is open or a message is on its way. */
export class IdeAgentChat {
  readonly state: Observable<IdeAgentChatState>;
  readonly draft: Observable<ChatDraft>;
  readonly #summary: IdeAgentSummary;
  #isClosed = false;
  #isLoading = false;

  constructor(summary: IdeAgentSummary) {
    const cached = cachedIdeChat(summary.id);
    this.#summary = summary;
    this.draft = chatDraft(summary.id);
    this.state = new Observable<IdeAgentChatState>({
      detail: cached?.detail,
      seen: cached?.seen ?? null,
      isLive: false,
      isBusy: false,
      notice: "",
    });
  }

  /** The chat's summary from the latest transcript. */
  get agent(): IdeAgentSummary {
    return this.state.get().detail?.agent ?? this.#summary;
  }

  open(): void {
    this.#isClosed = false;
  }

  /** Call when the screen closes. From then on, the results of pending commands are shown as notices. */
  close(): void {
    this.#isClosed = true;
  }

  /** Marks the chat as seen up to its last item. */
  markSeen(): void {
    const last = this.state.get().detail?.items.at(-1);
    if (last) cacheIdeChat(this.#summary.id, undefined, ideChatItemKey(last));
  }

  showChatNotice(notice: string, isError = true): void {
    if (this.#isClosed) this.#showBriefNotice(notice, isError);
    else this.state.change({ notice });
  }

  readonly #showBriefNotice = (text: string, isError = true): void =>
    void showNotice({ title: this.agent.title || "Orvane Code", text, isError });

  async load(): Promise<void> {
    if (this.#isLoading) return;
    this.#isLoading = true;
    const response = await readIdeAgent(this.#summary);
    this.#isLoading = false;
    if (!response.ok) {
      const isUnshared = response.missing && this.state.get().isLive;
      this.state.change({ failure: isUnshared ? { ...response, message: UNSHARED } : response });
      return;
    }
    const { detail: shown, seen, isLive, outgoing, failure, notice } = this.state.get();
    // A cached transcript may be shorter than the real one of the same revision.
    const isSame = isLive && shown?.rev === response.detail.rev;
    const detail = isSame
      ? shown
      : { ...response.detail, items: keepEqualItems(shown?.items ?? [], response.detail.items) };
    if (!isSame) cacheIdeChat(this.#summary.id, detail);
    const hasArrived = outgoing && outgoing.state !== "sending" && outgoing.rev !== detail.rev;
    this.state.change({
      detail,
      seen: isLive || indexAfterSeen(detail.items, seen) >= 0 ? seen : null,
      isLive: true,
      failure: undefined,
      // A failed command has the same reason, or its own words for a chat that was not shared.
      notice: failure?.missing || notice === failure?.message ? "" : notice,
      heartbeatAgeMs: response.heartbeatAgeMs ?? undefined,
      outgoing: hasArrived ? undefined : outgoing,
    });
    if (removeReceived(this.draft, this.#countInTranscript)) this.state.change({ notice: "" });
  }

  /** Counts the user's messages with this text. Infinite while only the cache, which may be shorter, is known. */
  readonly #countInTranscript = (text: string): number => {
    const { detail, isLive } = this.state.get();
    if (!detail || !isLive) return Number.POSITIVE_INFINITY;
    // The transcript lists a message's photos below its text.
    const isSame = (shown: string) => shown === text.trim() || shown.startsWith(`${text.trim()}\n\n![`);
    return detail.items.filter((item) => item.k === "user" && isSame(item.text)).length;
  };

  /** `optionId` is the id of one of the request's actions, "allow" or "deny". */
  readonly answerRequest = ({ id }: IdeRequest, optionId: string): void =>
    void this.#sendAnswer({ kind: "permission", requestId: id, optionId });

  readonly answerQuestions = ({ id }: IdeRequest, answers: Readonly<Record<string, string>>): void =>
    void this.#sendAnswer({ kind: "answer", requestId: id, answers });

  /**
   * Runs a command on the computer. If it fails, shows a notice that soon closes: unlike a message, which returns to
   * the draft, the command may be out of date, such as the answer to a request that has closed.
   */
  async runCommand(command: IdeChatCommand): Promise<void> {
    this.state.change({ isBusy: true, notice: "" });
    const outcome = await this.#sendCommand(command);
    this.#reportOutcome(outcome, this.#showBriefNotice);
    if (outcome.kind === "done" && "requestId" in command) keepInput(answerInputId(command.requestId), undefined);
    await this.load();
  }

  /** Sends the draft. If the message does not reach the computer or is rejected there, it returns to the draft. */
  async sendIdeMessage(): Promise<void> {
    const { text, photos } = this.draft.get();
    if (!text.trim() && photos.length === 0) return;
    if (photos.length > MAX_PHOTOS) return this.showChatNotice(TOO_MANY_PHOTOS);

    const message = takeDraft(this.draft, this.#countInTranscript);
    const outgoing: IdeOutgoingMessage = {
      text: text.trim(),
      photos: photos.map(({ preview }) => preview),
      rev: this.state.get().detail?.rev ?? 0,
      state: "sending",
    };
    this.state.change({ outgoing, isBusy: true, notice: "" });
    sendingChats.set(this.#summary.id, this);
    const outcome = await this.#sendMessage(message);
    if (outcome.kind === "failed") returnToDraft(this.draft, message, outcome.isRefused);
    this.#reportOutcome(outcome);
    // Another message may have been sent in the meantime.
    if (this.state.get().outgoing === outgoing) {
      sendingChats.delete(this.#summary.id);
      this.state.change({ outgoing: applyOutcomeToMessage(outgoing, outcome) });
    }
    await this.load();
  }

  async #sendAnswer(command: Extract<IdeChatCommand, { requestId: string }>): Promise<void> {
    this.state.change({ answering: command.requestId });
    await this.runCommand(command);
    if (this.state.get().answering === command.requestId) this.state.change({ answering: undefined });
  }

  async #sendMessage(message: TakenDraft): Promise<IdeCommandOutcome> {
    const { text, photos } = message;
    try {
      const images = await Promise.all(photos.map(({ data, mime }) => uploadToIde({ data, mime })));
      const command = { kind: "send", text: text.trim(), images: images.length > 0 ? images : undefined } as const;
      return await this.#sendCommand(command, message);
    } catch (failure) {
      this.state.change({ isBusy: false });
      const message = reasonOf(failure) || "The photo didn't reach your computer.";
      return { kind: "failed", message, isRefused: false };
    }
  }

  #sendCommand(command: IdeChatCommand, message?: TakenDraft): Promise<IdeCommandOutcome> {
    const onPosted = (isSent: boolean) => {
      this.state.change({ isBusy: false });
      if (isSent) haptic("light");
      if (isSent && message) endSending(this.draft, message);
    };
    return runIdeCommand(
      { ...command, agentId: this.#summary.id },
      { delays: IDE_RESULT_POLL_DELAYS, attemptId: message?.attemptId, onPosted },
    );
  }

  #reportOutcome(outcome: IdeCommandOutcome, show = this.showChatNotice.bind(this)): void {
    if (outcome.kind === "failed") show(outcome.message);
    if (outcome.kind === "unconfirmed") show("Sent. Orvane Code has not confirmed it yet.", false);
  }
}

function applyOutcomeToMessage(
  outgoing: IdeOutgoingMessage,
  outcome: IdeCommandOutcome,
): IdeOutgoingMessage | undefined {
  if (outcome.kind !== "done") return undefined;
  return { ...outgoing, state: outcome.result.note ? "queued" : "delivered" };
}
