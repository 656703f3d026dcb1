import { useState } from "react";

/** Text that is stored while it is typed, so that neither another screen nor a reload loses it. Empty text ends it. */
export function useDraft(id: string): readonly [text: string, edit: (text: string) => void] {
  const key = `draft.${id}`;
  const [text, setText] = useState(() => localStorage.getItem(key) ?? "");
  function edit(draft: string) {
    setText(draft);
    localStorage.removeItem(attemptKey(id));
    if (draft) localStorage.setItem(key, draft);
    else localStorage.removeItem(key);
  }
  return [text, edit];
}

/** Stays the same until the text changes, so that a message whose response was lost can be sent again and arrives once. */
export function draftAttemptId(id: string): string {
  const attemptId = localStorage.getItem(attemptKey(id)) ?? crypto.randomUUID();
  localStorage.setItem(attemptKey(id), attemptId);
  return attemptId;
}

function attemptKey(id: string): string {
  return `attempt.${id}`;
}
