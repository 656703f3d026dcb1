import { useEffect, useEffectEvent } from "react";
import type { NoteAttachment } from "./note";

const ADD_NOTE_EVENT = "orvane:add-note";

declare global {
  interface WindowEventMap {
    [ADD_NOTE_EVENT]: CustomEvent<NoteAttachment>;
  }
}

/** Sends a note to the composer that is currently mounted. */
export function addNote(note: NoteAttachment): void {
  window.dispatchEvent(new CustomEvent(ADD_NOTE_EVENT, { detail: note }));
}

/** Calls `onNote` for every note added while the component is mounted. */
export function useAddNoteListener(onNote: (note: NoteAttachment) => void): void {
  const take = useEffectEvent(onNote);
  useEffect(() => {
    const listen = ({ detail }: CustomEvent<NoteAttachment>) => take(detail);
    window.addEventListener(ADD_NOTE_EVENT, listen);
    return () => window.removeEventListener(ADD_NOTE_EVENT, listen);
  }, []);
}
