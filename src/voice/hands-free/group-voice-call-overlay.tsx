import { useState } from "react";
import { groupDraftId } from "@/lib/drafts/draft";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import { BotAvatar } from "@/mascot";
import { useStore } from "@/store";
import { classNames } from "@/ui/class-names";
import type { CalledChat, HandsFreeView } from "./hands-free-call";
import { HandsFreeFrame } from "./hands-free-frame";
import { parseAddressing } from "./spoken-words";

export interface GroupVoiceCallProps {
  readonly group: Group;
  readonly members: readonly Bot[];
}

/** A hands-free call with a group. Each reply is read in its member's voice. */
export function GroupVoiceCallOverlay({ group, members }: GroupVoiceCallProps) {
  const { id: groupId, threadId, name, busyBotId } = group;
  const store = useStore();
  const [chat] = useState((): CalledChat => {
    const currentGroup = () => store.state().groups.find(({ id }) => id === groupId) ?? group;
    const names = members.map((member) => member.name);
    return {
      threadId,
      draftId: groupDraftId(groupId, threadId),
      readsEveryReply: true,
      openIt: "Open the group thread",
      denial: "Denied by the user, on a group call.",
      read() {
        const { messages = [], working, busyBotId: busyId } = currentGroup();
        return { messages, isWorking: working || busyId !== null };
      },
      speakerOf({ from }) {
        const member = members.find(({ id }) => id === from?.botId);
        return member ?? { id: from?.botId ?? "", name: from?.name || "A group member" };
      },
      send(spoken, onError) {
        const { text, addressed } = parseAddressing(spoken, members);
        if (!addressed && currentGroup().defaultResponder.kind === "mentions") {
          return ["Say a member's name", names.join(", "), "or say everyone."].filter(Boolean).join(" — ");
        }
        store.dispatch({ type: "sendGroup", groupId, threadId, text, onError });
        return undefined;
      },
      answer({ card }, message, onError) {
        const { requestId = "" } = card;
        store.dispatch({ type: "decideRequest", threadId, requestId, behavior: "answer", message, onError });
      },
      interrupt() {
        if (currentGroup().working) store.dispatch({ type: "interruptGroup", groupId, threadId });
      },
      describeEnd,
    };
  });
  const nameOf = (id: string | null | undefined) => members.find((member) => member.id === id)?.name;
  return (
    <HandsFreeFrame
      id={groupId}
      name={name}
      chat={chat}
      faces={({ phase, speakerId }) => (
        <div className="flex flex-wrap justify-center gap-4">
          {members.map((member) => {
            const isSpeaking = member.id === speakerId;
            const isBusy = member.id === busyBotId;
            const isShown = speakerId ? isSpeaking : isBusy || !busyBotId;
            return (
              <span key={member.id} className={classNames("transition-opacity", !isShown && "opacity-45")}>
                <BotAvatar bot={member} size={94} state={memberState(member, phase, isSpeaking, isBusy)} />
              </span>
            );
          })}
        </div>
      )}
      describe={({ phase, speakerId }, isHeld) => {
        if (phase === "listening") return isHeld ? "Push to talk" : "Listening";
        if (phase === "sending") return "Bringing the group in";
        if (phase === "speaking") return `${nameOf(speakerId) ?? "Group member"} is speaking`;
        return busyBotId ? `${nameOf(busyBotId) ?? "Group member"} is working` : "Working";
      }}
      hints={{
        listening: "Say a name, say “everyone,” or just talk to the group…",
        working: "You’ll hear each response in turn.",
        keys: "Hold Control + Option to talk · Say a member’s name to direct the turn · Space interrupts · Esc hangs up",
      }}
    />
  );
}

function memberState(member: Bot, phase: HandsFreeView["phase"], isSpeaking: boolean, isBusy: boolean): string {
  if (isSpeaking) return "sending";
  if (isBusy) return "working";
  return phase === "listening" ? "listening" : (member.mascotExpression ?? "happy");
}

function describeEnd(code: number, reason?: string): string | undefined {
  if (!code) return undefined;
  if (code === 2) return "Calls need macOS dictation, which isn't available here yet.";
  return reason === "helper-build-failed"
    ? "The dictation helper couldn't be built. Install Apple's Command Line Tools and try again."
    : "Dictation needs Microphone + Speech Recognition access in System Settings.";
}
