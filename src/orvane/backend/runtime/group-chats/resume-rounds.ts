import { cloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { WARNING_SIGN } from "@/lib/turn-errors/turn-error-text";
import { findBot } from "../bots/registry";
import { getLiveRecord } from "../threads/live-threads";
import { isResumable } from "../turns/send/explain-unsent";
import { runUnlessAnyPageSends } from "../turns/send/other-tabs";
import { findRoomThread } from "./group-chat-list";
import { LONGEST_TURN_MS, startRoomTurns, type Turn } from "./local-turns";
import { forgetOpenRounds, type OpenRound, readOpenRounds } from "./open-rounds";
import { addNote } from "./publish";
import { roomMemberIdentity, roomMembersOf, senderOf } from "./transcript";

let hasResumed = false;

/**
 * Continues the rounds that an earlier page load left unfinished. Call it once the bots are loaded; later calls do
 * nothing.
 */
export function resumeRounds(): void {
  if (hasResumed) return;
  hasResumed = true;
  resumeRoundsSince(0);
}

/** Continues the rounds that another tab was running when it closed. */
export function takeOverRounds(): void {
  resumeRoundsSince(Date.now() - LONGEST_TURN_MS);
}

function resumeRoundsSince(time: number): void {
  if (cloudRoomsEnabled()) return;
  for (const [threadId, round] of Object.entries(readOpenRounds())) {
    if (round.at >= time) void runUnlessAnyPageSends(threadId, () => resumeRound(threadId, round));
  }
}

function resumeRound(
  threadId: string,
  { messageId, askedId, nextIds, mentionedBy = {}, handOffs, isReceived, at }: OpenRound,
): void {
  const { room, thread } = findRoomThread(threadId) ?? {};
  const message = thread?.userMessages.find(({ id }) => id === messageId);
  const members = room ? roomMembersOf(room) : [];
  const left = nextIds.flatMap((botId) => members.find((bot) => roomMemberIdentity(bot).id === botId) ?? []);
  const asked = members.find((bot) => roomMemberIdentity(bot).id === askedId);
  const [next] = left;
  if (message?.kind === "text" && (asked ?? next) && Date.now() - at <= LONGEST_TURN_MS) {
    // If the next bot's prompt was being sent when the page closed, its session resumes that send, so the bot needs no
    // new prompt.
    const seat = next && thread?.seats[roomMemberIdentity(next).id];
    const isSending = !asked && seat && getLiveRecord(seat)?.conversation.sent.some(({ row }) => isResumable(row));
    const turns = [...(asked ? [asked] : []), ...left].map((bot): Turn => {
      const member = roomMemberIdentity(bot);
      const from = findBot(mentionedBy[member.id] ?? "");
      return { member, from: from && roomMemberIdentity(from) };
    });
    const isFirstPrompted = asked !== undefined || isSending === true;
    startRoomTurns(threadId, turns, message, {
      firstPrompt: isFirstPrompted ? "sent" : "unknown",
      isReceived: isReceived || isFirstPrompted,
      handOffs,
    });
  } else if (message && next) {
    // Keep the round in storage until the next message, because this error text does not survive a reload.
    const names = left.map(({ project }) => project.name).join(" and ");
    const text = `${WARNING_SIGN} The app was closed before ${names} had answered. Send the message again.`;
    addNote(threadId, { text, from: senderOf(next) });
  } else {
    forgetOpenRounds([threadId]);
  }
}
