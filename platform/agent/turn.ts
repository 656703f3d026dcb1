import { setTimeout as wait, setImmediate as yieldToEvents } from "node:timers/promises";
import { reasonOf } from "@shared/errors/reason";
import { parseMessage } from "@shared/grammar/parse-message";
import type { Step } from "@shared/grammar/step";
import { blankQuotations } from "@shared/rooms/code-regions";
import type { AgentEvent, RuntimeQuestion } from "@shared/runtime/events";
import type { RuntimeError, RuntimeMessage } from "@shared/runtime/messages";
import { capitalize } from "@shared/values/capitalize";
import { parseCallTranscript } from "@shared/voice/call-transcript";
import { readMeetingTranscript } from "@shared/voice/meeting-notes";
import type { Computer } from "../computer/computer";
import { Agenda, type Task } from "./agenda";
import { type Character, characterFrom } from "./character";
import { type Conversation, INTERRUPTED } from "./conversation";
import type { Library } from "./library/library";
import { readMemory } from "./memory";
import type { OpenRequests } from "./open-requests";
import { PHRASES } from "./phrases/languages";
import { PermissionDenied, Reply, type ReplySettings, type RunningCall } from "./reply";
import { deriveTitle, isRoomDigest, type Request, readRequest } from "./request";
import { handedOverBy, missedInRoom, requestedText } from "./room-request";
import type { AgentSettings, ModelSettings, TurnWorkspace } from "./settings";
import type { StepContext, StepResult } from "./step-context";
import { runStep } from "./steps";
import type { Toolbox } from "./tools/toolbox";

/** The data and services that a turn can use. */
export interface TurnContext extends ReplySettings {
  readonly conversation: Conversation;
  readonly requests: OpenRequests;
  readonly computer: Computer;
  readonly settings: AgentSettings;
  readonly workspace: TurnWorkspace;
  readonly toolbox: Toolbox;
  readonly library: Library;
  readonly emit: (event: AgentEvent) => void;
  /** Whether the reply starts with the agent's introduction. */
  readonly greets: boolean;
  /** Returns the messages that arrived since the last call. Those that were withdrawn have no parts. */
  readonly takeMessages: () => readonly RuntimeMessage[];
  /** Called when the work on a message is done, but the turn goes on with other messages. */
  readonly onAnswered: (messageID: string) => void;
  /** Permission requests that the user has allowed for the whole conversation. */
  readonly allowed: { has(request: string): boolean; add(request: string): void };
}

/** The abort reason of a turn that is stopped from outside. */
export class TurnAborted extends Error {
  readonly error: RuntimeError;

  constructor(error: RuntimeError) {
    super(error.data?.message ?? error.name);
    this.error = error;
  }
}

/**
 * The speed at which reasoning of a fixed duration is streamed. For each second, its text has two words: the second's
 * number and an ellipsis.
 */
const WORDS_A_SECOND = 2;

/** How long to wait for the client to stop the turn after a denial, before the agent ends the turn itself. */
const DENIAL_TIMEOUT_MS = 3000;

/** Runs one turn over the queued messages; resolves when the turn has ended. */
export async function runTurn(turn: TurnContext, respond = respondToMessages): Promise<void> {
  const { conversation, emit, signal } = turn;
  const sessionID = conversation.id;
  const request = conversation.messages.findLast(({ info }) => info.role === "user");
  const reply = new Reply(conversation, { ...turn, price: modelSettingsOf(turn)?.price });
  emit({ type: "session.status", properties: { sessionID, status: { type: "busy" } } });
  try {
    requireModel(turn);
    await turn.computer.wake();
    await turn.workspace.prepare();
    signal.throwIfAborted();
    await respond(turn, reply);
    signal.throwIfAborted();
    reply.endMessage(true);
  } catch (thrown) {
    const error = errorOf(signal.aborted ? signal.reason : thrown);
    // An error discards the queued messages. After an abort they stay queued, because they start the next turn.
    if (!signal.aborted) turn.takeMessages();
    reply.fail(error);
    emit({ type: "session.error", properties: { sessionID, error } });
  }
  turn.workspace.finish(request ? deriveTitle(readRequest(request)) : "");
  emit({ type: "session.idle", properties: { sessionID } });
}

function requireModel(turn: TurnContext): void {
  if (turn.settings.models && !modelSettingsOf(turn)) throw new Error(`The model ${modelIdOf(turn)} does not exist`);
}

function modelSettingsOf(turn: TurnContext): ModelSettings | undefined {
  return turn.settings.models?.get(modelIdOf(turn));
}

function modelIdOf({ model }: TurnContext): string {
  return `${model.providerID}/${model.modelID}`;
}

function errorOf(thrown: unknown): RuntimeError {
  if (thrown instanceof TurnAborted) return thrown.error;
  return { name: "AgentError", data: { message: reasonOf(thrown) } };
}

async function respondToMessages(turn: TurnContext, reply: Reply): Promise<void> {
  const asked = turn.conversation.messages.findLast(({ info }) => info.role === "user");
  const { room, cloudRoom } = asked ? readRequest(asked) : {};
  const shared = (room ?? cloudRoom)?.instructions ?? "";
  const character = characterFrom(`${turn.settings.instructions}\n${shared}\n${await readMemory(turn.computer)}`);
  const context = createStepContext(turn, reply, character.language);
  const speak = createSpeaker(reply, character);
  const agenda = new Agenda();
  let greets = turn.greets;
  /** The ids of the messages from rooms. Other bots read the replies to them. */
  const roomMessages = new Set<string | undefined>();
  /** The id of the message whose last task was done in the previous step. */
  let answered: string | undefined;

  for (;;) {
    // Record a plan's progress before taking new messages. Otherwise, if the user stops the new work, "carry on"
    // repeats an item that is already done.
    const taken = agenda.recordsProgress ? [] : turn.takeMessages();
    if (answered && (taken.length > 0 || !agenda.isEmpty)) turn.onAnswered(answered);
    // Later replies must come after these messages, even if none of them is answered.
    if (taken.length > 0) reply.endMessage();
    const requests = taken
      .filter((message) => message.parts.length > 0 && !isRoomDigest(message))
      .map((message) => ({ ...readRequest(message), id: message.info.id }));
    if (requests[0]) {
      reply.answer(requests[0].id);
      for (const request of requests) {
        if (request.from === "room") roomMessages.add(request.id);
        const isGreeted = greets && request.from === "user" && !includesOpeningStep(request);
        if (isGreeted) agenda.add([[{ does: "introduce" }]], request.id);
        if (request.previousRun) agenda.add([[{ does: "compare", previous: request.previousRun }]], request.id);
        agenda.add(parseTasks(request, isGreeted, turn.settings), request.id);
        greets = false;
      }
      await reply.think(context.phrases.startsRequests(requests.map(deriveTitle).join(", ")));
    }
    const steps = agenda.take();
    if (!steps) return;
    // Let the event loop handle other requests, such as one that stops this turn. Steps without I/O would block them.
    await yieldToEvents();
    const { messageID } = agenda;
    reply.answer(messageID);
    const isForRoom = roomMessages.has(messageID);
    const results = await allSettledOrThrow(steps.map((step) => runStep(step, context))).catch(async (thrown) => {
      if (!(thrown instanceof PermissionDenied)) throw thrown;
      await wait(DENIAL_TIMEOUT_MS, undefined, { signal: turn.signal });
      return undefined;
    });
    if (results) {
      const next = results.flatMap(({ next = [] }) => next);
      const handOvers = isForRoom ? next.flat().filter(({ does }) => does === "hand-over") : [];
      agenda.prepend(next.map((steps) => steps.filter((step) => !handOvers.includes(step))));
      // Mention the next bot after the plan's other steps: a cloud room gets only the text after the last tool call.
      agenda.append(handOvers.map((step) => [adaptStepToRoom(step)]));
    } else agenda.clear();
    for (const result of results ?? [{ say: context.phrases.leftUnchanged() }]) {
      await speak(result, agenda.isEmpty && result === results?.at(-1), isForRoom);
      if (result.endsMessage && !agenda.isEmpty) reply.endMessage();
    }
    answered = agenda.has(messageID) ? undefined : messageID;
  }
}

/** Steps that respond to a new user's first question by themselves, so the agent does not introduce itself first. */
const OPENING_STEPS: readonly Step["does"][] = [
  "introduce",
  "help",
  "show-workspace",
  "set-up",
  "set-up-itself",
  "set-up-from-template",
  "add-from-marketplace",
];

function includesOpeningStep({ text }: Request): boolean {
  return parseMessage(text)
    .tasks.flat()
    .some(({ does }) => OPENING_STEPS.includes(does));
}

function parseTasks(request: Request, isGreeted: boolean, settings: AgentSettings): readonly Task[] {
  const text = requestedText(request, settings);
  const transcript = readMeetingTranscript(text);
  if (transcript !== undefined) return [[{ does: "write-notes", transcript }]];
  const call = parseCallTranscript(text);
  if (call) return [[{ does: "recall-call", said: call.lines.flatMap((line) => (line.you ? line.text : [])) }]];
  const { tasks: requestedTasks, leftOver } = parseMessage(text, request.pasted);
  const tasks =
    request.from === "room"
      ? requestedTasks.map((steps) => steps.map((step) => adaptStepToRoom(step)))
      : requestedTasks;
  if (isGreeted) return tasks;
  const handingOver = handedOverBy(request);
  if (handingOver && tasks.length === 0) return [[{ does: "decline-floor", bot: handingOver }]];
  if (request.files.length > 0 && tasks.length === 0) return [[{ does: "receive", files: request.files }]];
  if (tasks.length === 0) return [[{ does: "wonder", text }]];
  return leftOver.length > 0 ? [...tasks, [{ does: "leave-out", lines: leftOver }]] : [...tasks];
}

/** Converts a hand-over to a mention, because every bot in a room reads the reply. */
function adaptStepToRoom(step: Step): Step {
  return step.does === "hand-over" ? { does: "say", text: `@${step.bot} ${step.text}` } : step;
}

/** Like `Promise.all`, but waits for every promise to settle, so that no step outlives a failed turn. */
async function allSettledOrThrow<Result>(promises: readonly Promise<Result>[]): Promise<Result[]> {
  await Promise.allSettled(promises);
  return Promise.all(promises);
}

/**
 * Returns a function that reports step results. The first report addresses the user by name; the last adds the
 * sign-off.
 */
function createSpeaker(reply: Reply, { callsThem, signOff }: Character) {
  let name = callsThem;
  return async ({ say, isExact }: StepResult, isLast: boolean, isForRoom: boolean): Promise<void> => {
    const signature = isLast && signOff ? signOff : undefined;
    // The sign-off is part of the last text: the app folds away every text of a turn except the last.
    if (say !== undefined && isExact) return reply.streamWords(signature ? `${say}\n\n${signature}` : say);
    if (say !== undefined) {
      const report = name ? `${name}, ${say}` : capitalize(say);
      const text = isForRoom ? withoutMentions(report) : report;
      name = undefined;
      return reply.report(signature ? `${text}\n\n${signature}` : text);
    }
    if (signature) await reply.report(signature);
  };
}

/**
 * Removes the "@" of mentions, so that a report never hands over work to a bot. A report may repeat text of other
 * people, such as a page's title or a server's error.
 */
function withoutMentions(report: string): string {
  const unquoted = blankQuotations(report);
  return report.replace(/(?<!\w)@/g, (at, index: number) => (unquoted[index] === at ? "" : at));
}

function createStepContext(turn: TurnContext, reply: Reply, language: Character["language"]): StepContext {
  const { conversation, requests, computer, settings, toolbox, library, signal, allowed } = turn;
  const phrases = PHRASES[language];
  const allow = async (call: RunningCall, permission: string, patterns: string[]) => {
    const request = `${permission} ${patterns.join("\n")}`;
    if (allowed.has(request)) return;
    call.setUnapproved(true);
    const decision = await requests.askPermission(permission, patterns, signal);
    if (decision === "reject") throw new PermissionDenied("You did not allow this");
    call.setUnapproved(false);
    if (decision === "always") allowed.add(request);
  };
  const ask = (questions: RuntimeQuestion[]) => requests.askQuestion(questions, signal);
  return {
    computer,
    settings,
    library,
    language,
    phrases,
    model: { id: turn.model.modelID, effort: modelSettingsOf(turn)?.effort },
    get history() {
      return conversation.messages;
    },
    get missed() {
      return missedInRoom(conversation.messages);
    },
    async callTool(name, input) {
      const tool = toolbox.find(name);
      await turn.workspace.beforeTool();
      signal.throwIfAborted();
      const outcome = await reply.runTool(name, input, (call) =>
        tool.use(input, {
          computer,
          settings,
          signal,
          ask,
          show: call.show,
          allow: (permission, ...patterns) => allow(call, permission, patterns),
        }),
      );
      // Skip the remaining steps, because the computer was put to sleep explicitly.
      if (computer.state === "asleep") throw new TurnAborted(INTERRUPTED);
      return outcome;
    },
    isOwnTool: toolbox.has,
    think: (seconds) => {
      const counted = Array.from({ length: seconds }, (_, index) => `${index + 1} …`).join(" ");
      return reply.think(counted, 1000 / WORDS_A_SECOND);
    },
    pause: (milliseconds) => wait(milliseconds, undefined, { signal }),
  };
}
