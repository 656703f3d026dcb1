import { useState } from "react";

/** State for a text field that edits a saved text. It resets whenever the saved text changes. */
export function useSavedText(saved: string): readonly [string, (text: string) => void] {
  const [typed, setTyped] = useState({ text: saved, saved });
  return [typed.saved === saved ? typed.text : saved, (text) => setTyped({ text, saved })];
}
