import { useEffect, useEffectEvent } from "react";
import { useKeptInput } from "@/lib/drafts/kept-input";
import { confirmPageCloseDuring } from "@/lib/local-api/confirm-leaving";
import { useAction } from "@/lib/local-api/use-action";
import { useApiResource } from "@/lib/local-api/use-api-resource";
import type { Bot } from "@/lib/records/bot";
import type { MemoryOverview } from "@/lib/records/memory";
import { botUsage } from "@/lib/usage/usage";
import { botPath } from "../bot-api";
import { type EditorEvent, EMPTY_EDITOR, editorReducer, editorShape, type OpenFile } from "./editor-state";
import {
  deleteMemoryFile,
  fetchMemoryFile,
  MEMORY_FILE_NAME,
  memoryTopicFileName,
  type SaveResult,
  saveMemoryFile,
} from "./memory-files";

export type Memory = ReturnType<typeof useMemory>;

/** A bot's memory files and the editor's state. Reloads each time `active` becomes true, and after the bot's turns. */
export function useMemory(bot: Pick<Bot, "id" | "name" | "tasks">, active: boolean) {
  const { id: botId, name } = bot;
  const { turns } = botUsage(bot);
  const overview = useApiResource<MemoryOverview>(botPath(botId, "memory"), { isEnabled: active, reloadKey: turns });
  const editor = useKeptInput(`memory of ${botId}`, EMPTY_EDITOR, editorShape);
  const opening = useAction<EditorEvent>({ isQuiet: true });
  const saving = useAction<SaveResult>({
    key: `save memory ${botId}`,
    title: `${name}’s memory`,
    doneNotice: (result) =>
      result.ok
        ? undefined
        : { text: `${name} changed this file while you were editing. Nothing has been saved.`, isError: true },
  });
  const { file } = editor.value;
  const dispatch = (event: EditorEvent) => editor.change((state) => editorReducer(state, event));

  async function readFile(path: string): Promise<OpenFile> {
    const { text, hash } = await fetchMemoryFile(botId, path);
    return { path, text, hash, dirty: false };
  }
  /** Loads one file at a time, so that a slow response never replaces a file that was chosen later. */
  const openFile = (type: "opened" | "refreshed", path: string) =>
    opening.runNext(async () => ({ type, file: await readFile(path) }), dispatch);

  /** On mount: keeps the file of the last visit open only if it has unsaved text. */
  const closeUnchangedFile = useEffectEvent(() => {
    if (file && !file.dirty) editor.change({ drafts: editor.value.drafts });
  });
  useEffect(() => closeUnchangedFile(), []);
  const refresh = useEffectEvent(() => {
    if (!file?.dirty) void openFile("refreshed", file?.path ?? MEMORY_FILE_NAME);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the bot may have written the file in its last turn
  useEffect(() => {
    if (active) refresh();
  }, [active, turns]);

  const { loaded } = overview;
  return {
    ...editor.value,
    overview: loaded.value,
    error: saving.error || opening.error || (loaded.status === "failed" ? loaded.reason : ""),
    isSaving: saving.isRunning,
    dispatch,
    reload() {
      refresh();
      return overview.reload();
    },
    open: (path: string) => openFile("opened", path),
    discard: ({ path, text }: OpenFile) =>
      opening.runNext(async () => ({ type: "discarded", file: await readFile(path), text }), dispatch),
    /**
     * Shows the bot's version after a conflict and keeps the edits as a draft. Loads the file again, because the bot
     * may have changed it since.
     */
    showBotsVersion(path: string) {
      dispatch({ type: "reloaded" });
      return openFile("refreshed", path);
    },
    /** Opens the topic's file as an unsaved edit; it is written only when the user saves. */
    startTopic: (typedName: string, onOpened: () => void) =>
      opening.runNext(
        async () => {
          const path = memoryTopicFileName(typedName);
          if (!path) throw new Error("Give the topic a name — letters, numbers, spaces, dots or dashes.");
          const topic = await readFile(path);
          const text = topic.text || `# ${path.replace(/\.md$/, "")}\n\n`;
          return { type: "opened", file: { ...topic, text, dirty: true } };
        },
        (event) => {
          dispatch(event);
          onOpened();
        },
      ),
    /** Saves a file, but only if its version on the computer still has `expectedHash`. */
    save: (sent: OpenFile, expectedHash: string) =>
      saving.run(async () => {
        // Closing the page would interrupt the save, which can take long if the bot's computer must wake up first.
        const result = await confirmPageCloseDuring(saveMemoryFile(botId, sent.path, sent.text, expectedHash));
        if (result.ok) overview.replace(result.overview);
        dispatch(
          result.ok
            ? { type: "saved", sent, hash: result.hash }
            : { type: "conflicted", path: sent.path, conflict: result.conflict },
        );
        return result;
      }),
    /** Deletes a file. Rejects if the request fails. */
    async remove(path: string) {
      overview.replace((await deleteMemoryFile(botId, path)).overview);
      dispatch({ type: "deleted", path });
    },
  };
}
