import { useEffect, useEffectEvent, useState } from "react";
import type { Bot } from "@/lib/records/bot";
import type { ProfileText } from "../use-profile-text";
import type { ProfileQueue } from "./profile-queue";

interface Typed {
  readonly text: string;
  /** What was sent when the user left the field; missing while they type. */
  readonly sent?: string;
}

export interface RemoteText extends ProfileText {
  /** Sends the typed text. Call it when the field loses focus. */
  save(): void;
}

/**
 * The text of a profile field on another host. The host's record replaces it only once it has what was typed. Text in a
 * field that disappears, such as when another bot is chosen by keyboard, is sent too.
 */
export function useRemoteText(bot: Bot, field: "name" | "title" | "description", queue: ProfileQueue): RemoteText {
  const saved = bot[field] ?? "";
  const [typed, setTyped] = useState<Typed>();
  if (typed?.sent !== undefined && typed.sent === saved) setTyped(undefined);

  const isUnsaved = queue.get().refused.includes(field);
  function send(text: string) {
    const wanted = field === "name" ? text.trim() : text;
    if (wanted === saved || (field === "name" && !wanted)) return setTyped(undefined);
    setTyped({ text, sent: wanted });
    void queue.queueProfilePatch({ [field]: wanted });
  }
  function save() {
    if (typed && (typed.sent === undefined || isUnsaved)) send(typed.text);
  }
  const saveUnsent = useEffectEvent(() => {
    if (typed?.sent === undefined) save();
  });
  useEffect(() => () => saveUnsent(), []);

  return { text: typed?.text ?? saved, isUnsaved, change: (text) => setTyped({ text }), save };
}
