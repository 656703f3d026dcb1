import { ignored } from "@shared/errors/ignored";
import { mentionedInReply } from "./mentions";
import type { RoomMember } from "./responders";

/** The maximum number of hand-offs between bots after one user message. */
export const MAX_HAND_OFFS = 6;

/** One bot's turn in a round. */
export interface RoomTurn<Member extends RoomMember> {
  readonly member: Member;
  /** The bot that handed over by mentioning this one. Undefined if the bot responds to the user's message. */
  readonly from?: Member;
}

export interface Round<Member extends RoomMember> {
  /** The first turns, in order: those of the bots that respond to the message, or what is left of an earlier round. */
  readonly turns: readonly RoomTurn<Member>[];
  /** The hand-offs already counted, if this continues a round that a page reload interrupted. */
  readonly handOffs?: number;
  /**
   * Returns the current members. It is called before each hand-off, because members may join or leave during the round.
   */
  readonly members: () => readonly Member[];
  readonly isOver: () => boolean;
  /**
   * Runs a bot's turn and returns its reply, if any. `next` are the turns that follow, and `handOffs` is the number of
   * hand-offs made so far. Must not reject.
   */
  readonly takeTurn: (
    turn: RoomTurn<Member>,
    next: readonly RoomTurn<Member>[],
    handOffs: number,
  ) => Promise<string | undefined>;
  /** Called when a bot's mention is ignored because the limit of hand-offs is reached. */
  readonly onHandOffsUsedUp?: (from: Member, to: Member) => void;
}

/**
 * Runs the bots' turns after a user message. Members that a reply mentions take their turns after those already
 * waiting. Returns the turns that did not start because the round was over.
 */
export async function runRound<Member extends RoomMember>(round: Round<Member>): Promise<readonly RoomTurn<Member>[]> {
  const queue = [...round.turns];
  let handOffs = round.handOffs ?? 0;
  while (!round.isOver()) {
    const turn = queue.shift();
    if (!turn) break;
    const { member: speaker } = turn;
    const reply = await round.takeTurn(turn, [...queue], handOffs);
    const others = round.members().filter(({ id }) => id !== speaker.id);
    for (const member of mentionedInReply(reply ?? "", others)) {
      if (queue.some((waiting) => waiting.member.id === member.id)) continue;
      if (handOffs === MAX_HAND_OFFS) {
        round.onHandOffsUsedUp?.(speaker, member);
        break;
      }
      handOffs += 1;
      queue.push({ member, from: speaker });
    }
  }
  return queue;
}

/** The notice for a bot that lost its turn because the user sent another message before the bot had its prompt. */
export function lostTurnNotice({ name }: RoomMember): string {
  return `⚠ ${name} did not answer, because a newer message came first. Ask again if you still need it.`;
}

/** The notice for a bot that another bot has mentioned after the round's hand-offs were used up. */
export function handOffsUsedUpNotice({ name }: RoomMember): string {
  return `⚠ ${name} did not answer, because the bots have handed over ${MAX_HAND_OFFS} times since your message. Mention ${name} to go on.`;
}

/** The state of one round in a `RoundQueue`. */
export interface RoundState {
  /** Aborted when the user presses Stop, which immediately ends the running turn. */
  readonly signal: AbortSignal;
  /**
   * Whether the round was stopped or replaced by a newer message. In the second case, a turn that is already running
   * still finishes.
   */
  readonly isOver: boolean;
}

/**
 * The rounds of one room. They run one after another, and starting one ends the previous one after its current turn.
 */
export class RoundQueue {
  readonly #open = new Set<{ readonly stop: AbortController; isOver: boolean }>();
  #last: Promise<void> = Promise.resolve();

  get isEmpty(): boolean {
    return this.#open.size === 0;
  }

  /** Resolves when the round has ended; rejects if `run` does. */
  start(run: (round: RoundState) => Promise<void>): Promise<void> {
    for (const earlier of this.#open) earlier.isOver = true;
    const stop = new AbortController();
    const round = { stop, signal: stop.signal, isOver: false };
    this.#open.add(round);
    const running = this.#last.then(() => run(round)).finally(() => this.#open.delete(round));
    this.#last = running.catch(ignored("the caller handles the error"));
    return running;
  }

  stop(): void {
    for (const round of this.#open) {
      round.isOver = true;
      round.stop.abort();
    }
  }
}
