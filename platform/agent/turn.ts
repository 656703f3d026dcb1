import { setTimeout as wait } from "node:timers/promises";
import { reasonOf } from "@shared/problems/reason";
import type { AgentEvent, RuntimeQuestion } from "@shared/runtime/events";
import type { RuntimeError, RuntimeMessage } from "@shared/runtime/messages";
import type { Computer } from "../computer/computer";
import { Agenda, type Task } from "./agenda";
import type { AgentSettings } from "./agents";
import { type Character, characterFrom } from "./character";
import { type Conversation, INTERRUPTED } from "./conversation";
import { type Step, understand } from "./grammar";
import type { Deed, Hands } from "./hands";
import type { Library } from "./library/library";
import { readMemory } from "./memory";
import type { OpenRequests } from "./open-requests";
import { Refused, Reply, type ReplySettings } from "./reply";
import { type Request, readRequest, titleOf } from "./request";
import { take } from "./steps";
import type { Toolbox } from "./tools/toolbox";
import { sentence, VOICES } from "./voice";

/** What the agent has to work with in one turn. */
export interface TurnWork extends ReplySettings {
  readonly conversation: Conversation;
  readonly requests: OpenRequests;
  readonly computer: Computer;
  readonly settings: AgentSettings;
  readonly toolbox: Toolbox;
  readonly library: Library;
  readonly tell: (event: AgentEvent) => void;
  /** Whether a newcomer reads this reply. */
  readonly greets: boolean;
  /** Those that came since the last call: the first at the start, the others while it works. */
  readonly takeMessages: () => readonly RuntimeMessage[];
  /** What the person has allowed for as long as the conversation lasts. */
  readonly allowed: { has(request: string): boolean; add(request: string): void };
}

/** Lines around a request that ask for nothing: greetings, thanks, and what the person quotes. */
const PLEASANTRIES = /^(?:hi|hello|hey|thanks|thank you|good (?:morning|afternoon|evening))\b|^(?:>|💬)/i;

/** The reason of a signal that ends a turn from outside. */
export class Ended extends Error {
  readonly error: RuntimeError;

  constructor(error: RuntimeError) {
    super(error.data?.message ?? error.name);
    this.error = error;
  }
}

/** Thinking for some time counts the seconds: a number and a mark for each. */
const WORDS_A_SECOND = 2;

/** After a refusal the app stops the turn. One that doesn't gets an ending all the same. */
const STOPPED_AFTER_REFUSAL_MS = 3000;

/** Answers the messages that came, with all that they ask for; the turn has ended when this has. */
export async function takeTurn(work: TurnWork, answer = answerMessages): Promise<void> {
  const { conversation, tell, signal } = work;
  const sessionID = conversation.id;
  const reply = new Reply(conversation, work);
  tell({ type: "session.status", properties: { sessionID, status: { type: "busy" } } });
  try {
    needModel(work);
    await work.computer.wake();
    signal.throwIfAborted();
    await answer(work, reply);
    signal.throwIfAborted();
    reply.endMessage(true);
  } catch (problem) {
    const error = errorOf(signal.aborted ? signal.reason : problem);
    // An error answers all that was asked so far. What comes after a stop is a new beginning.
    if (!signal.aborted) work.takeMessages();
    reply.fail(error);
    tell({ type: "session.error", properties: { sessionID, error } });
  }
  tell({ type: "session.idle", properties: { sessionID } });
}

function needModel({ model, settings }: TurnWork): void {
  const wanted = `${model.providerID}/${model.modelID}`;
  if (settings.models && !settings.models.includes(wanted)) throw new Error(`The model ${wanted} does not exist`);
}

function errorOf(problem: unknown): RuntimeError {
  if (problem instanceof Ended) return problem.error;
  return { name: "AgentError", data: { message: reasonOf(problem) } };
}

async function answerMessages(work: TurnWork, reply: Reply): Promise<void> {
  const character = characterFrom(`${work.settings.instructions}\n${await readMemory(work.computer)}`);
  const hands = handsFor(work, reply, character.language);
  const speak = speaker(reply, character);
  const agenda = new Agenda();
  let greets = work.greets;

  for (;;) {
    const requests = work.takeMessages().map(readRequest);
    if (requests.length > 0) {
      // What follows answers these messages, so it has to come after them.
      reply.endMessage();
      for (const request of requests) {
        const isGreeted = greets && request.from === "person" && !replacesGreeting(request);
        if (isGreeted) agenda.add([[{ does: "introduce" }]]);
        agenda.add(tasksOf(request, isGreeted));
        greets = false;
      }
      await reply.think(hands.voice.begins(requests.map(titleOf).join(", ")));
    }
    const steps = agenda.take();
    if (!steps) return;
    const deeds = await together(steps.map((step) => take(step, hands))).catch(async (problem) => {
      if (!(problem instanceof Refused)) throw problem;
      await wait(STOPPED_AFTER_REFUSAL_MS, undefined, { signal: work.signal });
      return undefined;
    });
    if (deeds) agenda.goOnWith(deeds.flatMap(({ next = [] }) => next));
    else agenda.clear();
    for (const deed of deeds ?? [{ say: hands.voice.leavesIt() }]) {
      await speak(deed, agenda.isEmpty && deed === deeds?.at(-1));
      if (deed.endsMessage && !agenda.isEmpty) reply.endMessage();
    }
  }
}

/** The steps that answer a new user's first question themselves, so that no introduction comes before them. */
const OPENING_STEPS: readonly Step["does"][] = ["introduce", "help", "show-workspace", "set-up"];

function replacesGreeting({ text }: Request): boolean {
  return understand(text)
    .tasks.flat()
    .some(({ does }) => OPENING_STEPS.includes(does));
}

function tasksOf(request: Request, isGreeted: boolean): readonly Task[] {
  const { tasks: asked, leftOver } = understand(request.text, request.pasted);
  const tasks = request.from === "room" ? asked.map((steps) => steps.map(inRoom)) : asked;
  const lines = leftOver.filter((line) => !PLEASANTRIES.test(line));
  if (isGreeted) return tasks;
  if (request.files.length > 0 && tasks.length === 0) return [[{ does: "receive", files: request.files }]];
  if (tasks.length === 0) return [[{ does: "wonder", text: request.text }]];
  return lines.length > 0 ? [...tasks, [{ does: "leave-out", lines }]] : [...tasks];
}

/** In a room the others read along, and a mention hands them the word. */
function inRoom(step: Step): Step {
  return step.does === "hand-over" ? { does: "say", text: `@${step.bot} ${step.text}` } : step;
}

/** Waits for all of them, also when one fails, so that nothing works on behind the turn's back. */
async function together<Result>(work: readonly Promise<Result>[]): Promise<Result[]> {
  await Promise.allSettled(work);
  return Promise.all(work);
}

/** Says what came of a step, as the bot's instructions want it: the first sentence names the person, the last is signed. */
function speaker(reply: Reply, { callsThem, signOff }: Character) {
  let name = callsThem;
  return async ({ say, isExact }: Deed, isLast: boolean): Promise<void> => {
    const signature = isLast && signOff ? signOff : undefined;
    if (say !== undefined && isExact) await reply.recite(say);
    else if (say !== undefined) {
      const text = name ? `${name}, ${say}` : sentence(say);
      name = undefined;
      return reply.report(signature ? `${text}\n\n${signature}` : text);
    }
    if (signature) await reply.report(signature);
  };
}

function handsFor(work: TurnWork, reply: Reply, language: Character["language"]): Hands {
  const { conversation, requests, computer, settings, toolbox, library, signal, allowed } = work;
  const voice = VOICES[language];
  const allow = async (permission: string, ...patterns: string[]) => {
    const request = `${permission} ${patterns.join("\n")}`;
    if (allowed.has(request)) return;
    const decision = await requests.permission(permission, patterns, signal);
    if (decision === "reject") throw new Refused("You did not allow this");
    if (decision === "always") allowed.add(request);
  };
  const ask = (questions: RuntimeQuestion[]) => requests.question(questions, signal);
  return {
    computer,
    library,
    language,
    voice,
    get history() {
      return conversation.messages;
    },
    async use(name, input) {
      const tool = toolbox.find(name);
      const outcome = await reply.work(name, input, (show) =>
        tool.use(input, { computer, settings, signal, allow, ask, show }),
      );
      // Somebody put the computer to sleep, so the rest is not to be done either.
      if (computer.state === "asleep") throw new Ended(INTERRUPTED);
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
