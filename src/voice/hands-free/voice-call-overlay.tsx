import { useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { botDraftId } from "@/lib/drafts/draft";
import type { Bot } from "@/lib/records/bot";
import { activeBranch } from "@/lib/threads/active-branch";
import { BotAvatar } from "@/mascot";
import { useStore } from "@/store";
import { nativeDictationError } from "../dictation/native-run";
import type { CalledChat, HandsFreePhase } from "./hands-free-call";
import { HandsFreeFrame } from "./hands-free-frame";

const STATES: Readonly<Record<HandsFreePhase, string>> = {
  listening: "listening",
  speaking: "sending",
  sending: "thinking",
  working: "working",
};

export function VoiceCallOverlay({ bot }: { readonly bot: Bot }) {
  const { id: botId, threadId, name } = bot;
  const store = useStore();
  const [chat] = useState((): CalledChat => {
    const currentBot = () => store.state().bots.find(({ id }) => id === botId) ?? bot;
    return {
      threadId,
      draftId: botDraftId(botId, threadId),
      readsEveryReply: false,
      openIt: "Open this chat",
      denial: "Denied by the user, on a call.",
      read: () => ({ messages: activeBranch(currentBot()), isWorking: currentBot().busy }),
      speakerOf: currentBot,
      send(text, onError) {
        store.dispatch({ type: "send", botId, threadId, text, onError });
        return undefined;
      },
      answer: ({ id: messageId }, answer) => store.dispatch({ type: "answerCard", botId, threadId, messageId, answer }),
      interrupt() {},
      describeEnd: (code, reason) => nativeDictationError(code, reason, desktopBridge()?.platform)?.message,
    };
  });
  return (
    <HandsFreeFrame
      id={botId}
      name={name}
      chat={chat}
      faces={({ phase }) => <BotAvatar bot={bot} size={220} state={STATES[phase]} />}
      describe={({ phase }, isHeld) => {
        if (phase === "listening") return isHeld ? "Push to talk" : "Listening";
        if (phase === "speaking") return name;
        return phase === "sending" ? "One moment" : "Working";
      }}
      hints={{
        listening: "Say something…",
        keys: "Hold Control + Option to talk · Space interrupts · Esc hangs up",
      }}
    />
  );
}
