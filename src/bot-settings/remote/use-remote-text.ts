import { useEffect, useEffectEvent, useState } from "react";
import type { Bot } from "@/lib/records/bot";
import type { ProfileText } from "../use-profile-text";
import type { ProfileQueue } from "./profile-queue";

interface Typed {
  readonly text: string;
  /** The text that was sent when the field lost focus; missing while the user types. */
  readonly sent?: string;
}

export interface RemoteText extends ProfileText {
  /** Sends the typed text. Call it when the field loses focus. */
  save(): void;
}

/**
 * The text of a profile field of a bot on another host. Typed text is shown until the host's record contains it. It is
 * also sent if the field unmounts, such as when the user selects another bot by keyboard.
 */
export function useRemoteText(bot: Bot, field: "name" | "title" | "description", queue: ProfileQueue): RemoteText {
  const saved = bot[field] ?? "";
  const [typed, setTyped] = useState<Typed>();
  if (typed?.sent !== undefined && typed.sent === saved) setTyped(undefined);

  const isUnsaved = queue.get().refused.includes(field);
  function sendText(text: string) {
    const wanted = field === "name" ? text.trim() : text;
    if (wanted === saved || (field === "name" && !wanted)) return setTyped(undefined);
    setTyped({ text, sent: wanted });
    void queue.queueProfilePatch({ [field]: wanted });
  }
  function save() {
    if (typed && (typed.sent === undefined || isUnsaved)) sendText(typed.text);
  }
  const saveUnsent = useEffectEvent(() => {
    if (typed?.sent === undefined) save();
  });
  useEffect(() => () => saveUnsent(), []);

  return { text: typed?.text ?? saved, isUnsaved, change: (text) => setTyped({ text }), save };
}
