import { expect, test } from "vitest";
import type { ChatMessage } from "@/lib/records/message";
import type { SearchHit } from "@/lib/records/search-hit";
import { fakeBot } from "@/store/fake-records";
import { hitsInShownVersion } from "./find-in-thread";

const message = (id: string, parentId: string | null): ChatMessage => {
  return { id, parentId, role: "user", kind: "text", text: id, at: 1 };
};
const messages = [message("old", null), message("only in old", "old"), message("new", null), message("later", "new")];

test.each([
  { found: ["old", "new"], activeLeafId: "later", shown: ["new"] },
  { found: ["old", "new"], activeLeafId: "only in old", shown: ["old"] }, // the user reads the earlier version
  { found: ["only in old"], activeLeafId: "later", shown: ["only in old"] },
])("finding $found while the branch of $activeLeafId is shown leads to $shown", ({ found, activeLeafId, shown }) => {
  const hits = found.map((messageId) => ({ messageId }) as SearchHit);
  const bot = fakeBot("b", { messages, activeLeafId });
  expect(hitsInShownVersion(hits, bot).map(({ messageId }) => messageId)).toEqual(shown);
});
