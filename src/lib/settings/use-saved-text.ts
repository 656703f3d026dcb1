import { useState } from "react";

/** The text of a field that edits a saved one. It starts anew whenever the saved text changes. */
export function useSavedText(saved: string): readonly [string, (text: string) => void] {
  const [typed, setTyped] = useState({ text: saved, saved });
  return [typed.saved === saved ? typed.text : saved, (text) => setTyped({ text, saved })];
}
