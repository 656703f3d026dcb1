import type { RuntimeToolPart } from "@shared/runtime/messages";
import { botIdOf } from "../../bots/bot-record";
import { memoryJournal } from "../../memory/memory-journal";
import { MEMORY_ROOT, memoryRelativePath } from "../../memory/memory-paths";
import { textBeforeEdit } from "../../memory/text-before-edit";
import type { LiveThread } from "../../threads/live-threads";

/** The latest read of each memory file. Reads are chained so that changes are recorded in order. */
const pendingReads = new Map<string, Promise<void>>();

/** Records a bot's write to a memory file in the journal. */
export function recordMemoryEdit(live: LiveThread, { id: source, tool, state }: RuntimeToolPart): void {
  const { filePath } = state.input ?? {};
  const path = typeof filePath === "string" ? memoryRelativePath(filePath) : undefined;
  if (state.status !== "completed" || !path || !["write", "edit"].includes(tool)) return;
  const botId = botIdOf(live.bot);
  const key = `${botId}/${path}`;
  const readEditedFile = async () => {
    const { type, content: after } = await live.handle.filesWithoutWaking.read(`${MEMORY_ROOT}/${path}`);
    if (type !== "text") return;
    const before = textBeforeEdit(tool, state.input ?? {}, after);
    memoryJournal.record({ botId, path, actor: "bot", via: "chat", threadId: live.threadId, before, after, source });
  };
  const reading = (pendingReads.get(key) ?? Promise.resolve())
    .then(readEditedFile)
    .catch((error) => console.warn(`[orvane live] could not read ${path} for the memory journal:`, error))
    .finally(() => {
      if (pendingReads.get(key) === reading) pendingReads.delete(key);
    });
  pendingReads.set(key, reading);
}
