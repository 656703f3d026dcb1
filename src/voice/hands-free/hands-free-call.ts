import { ignored } from "@shared/errors/ignored";
import { isApprovalMessage, pendingApprovals, teamChangeOf } from "@/lib/approvals/approval-request";
import { spokenApprovalPrompt } from "@/lib/approvals/spoken-approval";
import { desktopBridge } from "@/lib/bridge/bridge";
import { appendToDraft } from "@/lib/drafts/drafts";
import { Observable } from "@/lib/observable/observable";
import type { ChatMessage, OptionsMessage } from "@/lib/records/message";
import { toolCallLabel } from "@/lib/tools/tool-label";
import type { useStore } from "@/store";
import { readAloudPlayer } from "../read-aloud/read-aloud-player";
import { spokenDecision } from "./spoken-words";

/** How long the user must be silent for their turn to end. */
const CALL_SPEECH_ENDPOINT_MS = 850;
const REASON_MAX = 240;

export type HandsFreePhase = "listening" | "sending" | "working" | "speaking";

export interface HandsFreeView {
  readonly phase: HandsFreePhase;
  /** What the user is saying. */
  readonly interim: string;
  readonly error: string;
  readonly speakerId?: string | undefined;
}

interface Speaker {
  readonly id: string;
  readonly name: string;
  readonly voice?: string | undefined;
}

/** The chat that a call is held with: a bot's thread or a group's. */
export interface CalledChat {
  read(): { readonly messages: readonly ChatMessage[]; readonly isWorking: boolean };
  speakerOf(message: ChatMessage): Speaker;
  /** Whether every new reply is read, and not only the last one. */
  readonly readsEveryReply: boolean;
  /** The spoken instruction for where to review a request, such as "Open this chat". */
  readonly openIt: string;
  /** The reason that the bot is given when the user denies a request. */
  readonly denial: string;
  readonly threadId: string;
  /** The draft that gets the user's words if they could not be sent. */
  readonly draftId: string;
  /** Sends what the user said. Returns why it cannot be sent. */
  send(text: string, onError: (reason: string) => void): string | undefined;
  /**
   * Sends the answer to a question. `onError` is for chats that do not reopen the question themselves when sending
   * fails.
   */
  answer(question: OptionsMessage, text: string, onError: (reason: string) => void): void;
  /** Called when the user interrupts the bots. A chat may stop them or let them continue. */
  interrupt(): void;
  describeEnd(code: number, reason?: string): string | undefined;
}

export interface HandsFreeCall {
  readonly view: Observable<HandsFreeView>;
  /** Follows the chat until the returned function is called. */
  start(): () => void;
  listen(): void;
  interrupt(): void;
  fail(error: string): void;
}

/**
 * Starts a hands-free call: listens with the system's dictation, sends what the user said, and reads the replies aloud.
 */
export function createHandsFreeCall(store: ReturnType<typeof useStore>, chat: CalledChat): HandsFreeCall {
  const seen = new Set(chat.read().messages.map(({ id }) => id));
  const view = new Observable<HandsFreeView>({
    phase: chat.read().isWorking ? "working" : "listening",
    interim: "",
    error: "",
  });
  /** The request that the user is being asked about, and whether they have decided it. */
  let asked: { readonly message: OptionsMessage; isDecided: boolean } | undefined;
  let queue: Promise<unknown> = Promise.resolve();
  let queued = 0;
  /** Increases when the user interrupts, which cancels the queued speech. */
  let generation = 0;
  /**
   * True after the user has interrupted working bots, until they have said something. The microphone stays on
   * meanwhile.
   */
  let hasInterrupted = false;
  let isOn = false;

  function listen(): void {
    if (!isOn) return;
    view.change({ phase: "listening", interim: "", error: "", speakerId: undefined });
    desktopBridge()
      ?.speechStart?.({ endpointMs: CALL_SPEECH_ENDPOINT_MS })
      .catch(() =>
        view.change({ error: "The microphone couldn't start. Check Microphone and Speech Recognition access." }),
      );
  }

  function stopListening(phase: HandsFreePhase): void {
    view.change({ phase, interim: "" });
    desktopBridge()?.speechStop?.().catch(ignored("it was not listening"));
  }

  function queueSpeech(text: string, speaker: Speaker): void {
    const turn = generation;
    queued++;
    queue = queue.then(async () => {
      if (!isOn || turn !== generation) return;
      stopListening("speaking");
      view.change({ speakerId: speaker.id });
      await readAloudPlayer.speak(text, { botId: speaker.id, voiceId: speaker.voice });
      if (!isOn || turn !== generation) return;
      queued--;
      if (queued > 0) return;
      resumeListening();
      handleChatChange(); // handles messages that arrived during the speech
    });
  }

  function resumeListening(): void {
    const isWaitingForUser = asked && !asked.isDecided;
    if (chat.read().isWorking && !isWaitingForUser && !hasInterrupted)
      view.change({ phase: "working", speakerId: undefined });
    else listen();
  }

  /** Handles new messages and requests in the chat. */
  function handleChatChange(): void {
    const { messages, isWorking } = chat.read();
    if (!isWorking) hasInterrupted = false;
    const open = pendingApprovals(messages)[0] ?? pendingQuestionCard(messages);
    if (asked && asked.message.id !== open?.id) asked = undefined;
    if (asked?.isDecided) return;
    if (open && !asked) {
      if (queued > 0) return; // the question is asked once the queued speech has ended
      asked = { message: open, isDecided: false };
      seen.add(open.id);
      const speaker = chat.speakerOf(open);
      queueSpeech(spokenRequest(open, speaker.name, chat.openIt), speaker);
    }
    // The last message of a working bot may still be growing.
    const complete = isWorking ? messages.slice(0, -1) : messages;
    const fresh = complete.filter(({ id }) => !seen.has(id));
    for (const { id } of fresh) seen.add(id);
    const replies = fresh.filter((message) => message.role === "bot" && textOf(message));
    for (const reply of chat.readsEveryReply ? replies : replies.slice(-1))
      queueSpeech(textOf(reply), chat.speakerOf(reply));
    const step = fresh.findLast((message) => message.kind === "activity" && message.tool.spoken);
    if (replies.length === 0 && step?.kind === "activity" && view.get().phase === "working") {
      queueSpeech(toolCallLabel(step.tool), chat.speakerOf(step));
    }
    if (queued > 0 || asked) return;
    const isHearing = view.get().phase === "listening" || view.get().phase === "sending";
    if (isWorking && isHearing && !hasInterrupted) stopListening("working");
    else if (!isWorking && view.get().phase === "working") listen();
  }

  function handleTranscript({ text, partial }: { readonly text: string; readonly partial: boolean }): void {
    if (!isOn || view.get().phase !== "listening") return;
    view.change({ interim: text });
    if (partial) return;
    const said = text.trim();
    if (!said) listen();
    else if (!asked) sendMessage(said);
    else if (isApprovalMessage(asked.message)) decideRequest(asked, said);
    else answerQuestion(asked, said);
  }

  function answerQuestion(request: NonNullable<typeof asked>, said: string): void {
    request.isDecided = true; // the question stays open until the platform has the answer
    hasInterrupted = false;
    chat.answer(request.message, said, (error) => {
      if (asked === request) asked = undefined;
      view.change({ error });
      handleChatChange();
    });
    stopListening("working");
  }

  function sendMessage(said: string): void {
    stopListening("sending");
    const problem = chat.send(said, (error) => {
      appendToDraft(chat.draftId, said);
      listen();
      view.change({ error });
    });
    if (!problem) {
      hasInterrupted = false;
      return;
    }
    listen();
    view.change({ error: problem });
  }

  function decideRequest(request: NonNullable<typeof asked>, said: string): void {
    const { message } = request;
    if (!isApprovalMessage(message)) return;
    const speaker = chat.speakerOf(message);
    const behavior = spokenDecision(said);
    if (!behavior) {
      queueSpeech("Sorry — is that a yes or a no?", speaker);
      return;
    }
    const change = teamChangeOf(message.card);
    if (behavior === "allow" && change === "skill") {
      const advice = `${chat.openIt} to review the complete skill before enabling it. You can say no now to deny it.`;
      queueSpeech(advice, speaker);
      return;
    }
    request.isDecided = true;
    hasInterrupted = false;
    stopListening("working");
    store.dispatch({
      type: "decideRequest",
      threadId: message.from?.threadId ?? chat.threadId,
      requestId: message.card.requestId,
      behavior,
      ...(behavior === "deny" && { message: chat.denial }),
      onError(error) {
        if (asked !== request) return;
        request.isDecided = false;
        const reason = error.trim().slice(0, REASON_MAX);
        const subject = change === "routine" ? "routine decision" : "approval";
        queueSpeech(`I couldn't save that ${subject}${reason && `: ${reason}`}. Please try again.`, speaker);
      },
    });
  }

  return {
    view,
    start() {
      isOn = true;
      const bridge = desktopBridge();
      const ending = [
        bridge?.onSpeechTranscript?.(handleTranscript),
        bridge?.onSpeechEnd?.(({ code, reason }) => {
          const error = chat.describeEnd(code, reason);
          if (error) view.change({ error });
          else if (view.get().phase === "listening") listen();
        }),
        store.subscribe(handleChatChange),
      ];
      if (view.get().phase === "listening") listen();
      handleChatChange();
      return () => {
        isOn = false;
        for (const end of ending) end?.();
        readAloudPlayer.stop();
        bridge?.speechStop?.().catch(ignored("it was not listening"));
      };
    },
    listen,
    interrupt() {
      generation++;
      queued = 0;
      hasInterrupted = true;
      readAloudPlayer.stop();
      chat.interrupt();
      listen();
    },
    fail: (error) => view.change({ error }),
  };
}

/** The text that is read aloud for a bot's question or permission request. */
function spokenRequest(message: OptionsMessage, botName: string, openIt: string): string {
  if (!isApprovalMessage(message)) {
    const { subtitle, options } = message.card;
    const question = subtitle.trim();
    const choices = options.length > 0 ? ` The options are ${options.join(", ")}.` : "";
    return `${botName} asks: ${question}${/[.!?]$/.test(question) ? "" : "."}${choices}`;
  }
  const { skillRequest } = message.card;
  if (!skillRequest) return spokenApprovalPrompt(message.card, botName);
  const [wish, consequence] =
    skillRequest.action === "update"
      ? ["update a learned skill", "replacing the current version"]
      : ["enable a new learned skill", "enabling it"];
  return `${botName} wants to ${wish}. ${openIt} to review the complete skill before ${consequence}. You can say no to deny it.`;
}

function textOf(message: ChatMessage): string {
  return message.kind === "text" ? message.text.trim() : "";
}

/** The first question that an agent waits for. */
function pendingQuestionCard(messages: readonly ChatMessage[]): OptionsMessage | undefined {
  return messages.find((message): message is OptionsMessage => {
    if (message.kind !== "options") return false;
    const { requestId, tool, answered, dismissed } = message.card;
    return requestId !== undefined && !tool && !answered && !dismissed;
  });
}
