import { useEffect, useEffectEvent, useReducer, useState } from "react";
import type { MemoryOverview } from "@/lib/records/memory";
import { useKeyedActions } from "../use-keyed-actions";
import { type EditorState, EMPTY_EDITOR, editorReducer, type OpenFile } from "./editor-state";
import {
  deleteMemoryFile,
  fetchBotMemory,
  fetchMemoryFile,
  MEMORY_FILE_NAME,
  memoryTopicFileName,
  saveMemoryFile,
} from "./memory-files";

export type Memory = ReturnType<typeof useMemory>;

/** By bot id. Escape closes the panel even from inside the editor, which must not drop what was typed. */
const unsavedEditors = new Map<string, EditorState>();

/** A bot's memory files and the editor's state. Reloads each time `active` becomes true. */
export function useMemory(botId: string, active: boolean) {
  const [overview, setOverview] = useState<MemoryOverview>();
  const [editor, dispatch] = useReducer(editorReducer, unsavedEditors.get(botId) ?? EMPTY_EDITOR);
  const { run, isRunning, error } = useKeyedActions();
  const { file } = editor;

  async function read(path: string): Promise<OpenFile> {
    const { text, hash } = await fetchMemoryFile(botId, path);
    return { path, text, hash, dirty: false };
  }

  const reload = () =>
    run("load", async () => {
      setOverview(await fetchBotMemory(botId));
      if (!file?.dirty) dispatch({ type: "refreshed", file: await read(file?.path ?? MEMORY_FILE_NAME) });
    });
  const refresh = useEffectEvent(reload);
  useEffect(() => {
    if (active) void refresh();
  }, [active]);
  useEffect(() => keepUnsaved(botId, editor), [botId, editor]);

  return {
    ...editor,
    overview,
    error,
    isSaving: isRunning("save"),
    dispatch,
    reload,
    open: (path: string) => run("load", async () => dispatch({ type: "opened", file: await read(path) })),
    discard: (path: string) => run("load", async () => dispatch({ type: "discarded", file: await read(path) })),
    /** Opens the topic's file as an unsaved edit; it is written only when the user saves. */
    startTopic: (typedName: string) =>
      run("load", async () => {
        const path = memoryTopicFileName(typedName);
        if (!path) throw new Error("Give the topic a name — letters, numbers, spaces, dots or dashes.");
        const topic = await read(path);
        const text = topic.text || `# ${path.replace(/\.md$/, "")}\n\n`;
        dispatch({ type: "opened", file: { ...topic, text, dirty: true } });
      }),
    /** Writes nothing unless the file on the computer still has `expectedHash`. */
    save: (sent: OpenFile, expectedHash: string) =>
      run("save", async () => {
        const result = await saveMemoryFile(botId, sent.path, sent.text, expectedHash);
        if (!result.ok) return dispatch({ type: "conflicted", path: sent.path, conflict: result.conflict });
        const saved = { type: "saved", sent, hash: result.hash } as const;
        dispatch(saved);
        setOverview(result.overview);
        // The effect above does this only while the panel is open.
        const unsaved = unsavedEditors.get(botId);
        if (unsaved) keepUnsaved(botId, editorReducer(unsaved, saved));
      }),
    remove: (path: string) =>
      run("delete", async () => {
        setOverview((await deleteMemoryFile(botId, path)).overview);
        dispatch({ type: "deleted", path });
      }),
  };
}

function keepUnsaved(botId: string, editor: EditorState): void {
  if (editor.file?.dirty || editor.drafts.length > 0) unsavedEditors.set(botId, editor);
  else unsavedEditors.delete(botId);
}
