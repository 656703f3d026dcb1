import type { TextMessage } from "@/lib/records/message";
import { signInWithPat } from "@/lib/session/identity";
import { saveBootCache } from "@/orvane/backend/runtime/bots/boot-cache";
import { createBotRecord } from "@/orvane/backend/runtime/bots/bot-record";
import { setBots } from "@/orvane/backend/runtime/bots/registry";

/** Saves that many threads, then one new message in one of them. Returns the length of what the second save writes. */
export type SaveChangedThread = (threadCount: number) => Promise<number>;

declare global {
  var saveChangedThread: SaveChangedThread;
}

const MESSAGES = 200;

globalThis.saveChangedThread = async (threadCount) => {
  globalThis.fetch = async () => Response.json({ user_id: "ann" });
  await signInWithPat("orvane_pat_0123456789abcdef");
  const bot = createBotRecord({ project_id: "bot", name: "Ada" });
  const threadIds = Array.from({ length: threadCount }, (_, index) => `thread-${index}`);
  bot.sessions = threadIds.map((id) => ({ session_id: id, custom_name: `The name of ${id}` }));
  for (const id of threadIds)
    bot.messages.set(
      id,
      Array.from({ length: MESSAGES }, (_, at) => createMessage(at)),
    );
  setBots([bot]);
  await saveBootCache();

  let written = 0;
  const { put } = IDBObjectStore.prototype;
  IDBObjectStore.prototype.put = function (value, key) {
    written += JSON.stringify(value).length;
    return put.call(this, value, key);
  };
  bot.messages.set("thread-0", [...(bot.messages.get("thread-0") ?? []), createMessage(MESSAGES)]);
  await saveBootCache();
  IDBObjectStore.prototype.put = put;
  return written;
};

function createMessage(at: number): TextMessage {
  return { id: `m${at}`, role: "bot", kind: "text", text: "It is one file. ".repeat(12), at };
}
