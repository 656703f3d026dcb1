import { useState } from "react";

/** Text that is stored while it is typed, so that neither another screen nor a reload loses it. Empty text ends it. */
export function useDraft(id: string): readonly [text: string, edit: (text: string) => void] {
  const key = `draft.${id}`;
  const [text, setText] = useState(() => localStorage.getItem(key) ?? "");
  function edit(draft: string) {
    setText(draft);
    if (draft) localStorage.setItem(key, draft);
    else localStorage.removeItem(key);
  }
  return [text, edit];
}
