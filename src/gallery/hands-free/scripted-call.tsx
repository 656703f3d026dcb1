import type { DesktopBridge } from "@shared/bridge";
import { type SubmitEvent, useEffect, useState } from "react";
import { setActiveVoiceCall } from "@/lib/calls/active-voice-call";
import type { Bot } from "@/lib/records/bot";
import type { TextMessage } from "@/lib/records/message";
import { jsonResponse } from "@/orvane/backend/router/responses";
import { registerPost } from "@/orvane/backend/router/router";
import { Button, TextField } from "@/ui";
import report from "./report.ogg?url";
import tomorrow from "./tomorrow.ogg?url";

/** The bots' replies, with their audio clips. */
const CLIPS = new Map([
  ["Here is what I found. The report is ready.", report],
  ["I can start on that tomorrow morning.", tomorrow],
]);
export const REPLIES = [...CLIPS.keys()];

/** The time between the user's sentence and the bot's scripted reply. */
export const REPLY_MS = 600;

type Hear = (event: { readonly partial: boolean; readonly text: string }) => void;

const listeners = new Set<Hear>();

/**
 * Installs a fake desktop bridge, whose dictation returns the text typed in the toolbar, and a voice service with
 * clips.
 */
export function scriptVoice(): void {
  const dictation: Partial<DesktopBridge> = {
    speechStart: async () => {},
    speechStop: async () => {},
    speechFinish: async () => {},
    onSpeechTranscript(hear) {
      listeners.add(hear);
      return () => listeners.delete(hear);
    },
    onSpeechEnd: () => () => {},
  };
  globalThis.vyr = dictation as DesktopBridge;
  registerPost("/api/tts/prepare", async ({ body }) =>
    jsonResponse({ ready: true, utterances: [(await body()).text] }),
  );
  registerPost("/api/tts/speak", async ({ body }) => fetch(CLIPS.get(String((await body()).text)) ?? report));
}

/** A text field whose content counts as the user's speech. */
export function VoiceControls() {
  const [text, setText] = useState("");
  function submitSpeech(event: SubmitEvent) {
    event.preventDefault();
    for (const hear of [...listeners]) hear({ partial: false, text });
    setText("");
  }
  return (
    <form className="flex gap-2" onSubmit={submitSpeech}>
      <TextField label="You say" placeholder="You say…" value={text} onChange={({ target }) => setText(target.value)} />
      <Button type="submit">Say it</Button>
    </form>
  );
}

/** Calls the bot or group while the screen is mounted. */
export function useScriptedCall(id: string | undefined): void {
  useEffect(() => {
    setActiveVoiceCall(id);
    return () => setActiveVoiceCall(undefined);
  }, [id]);
}

export function replyOf({ id: botId, name, color }: Bot, text: string, parentId: string | null): TextMessage {
  const from = { botId, name, color };
  return { id: crypto.randomUUID(), role: "bot", kind: "text", text, at: Date.now(), parentId, from };
}
