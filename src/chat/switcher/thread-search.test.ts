import { expect, test } from "vitest";
import { fakeTask } from "@/store/fake-records";
import { firstThreads, threadsByFolder } from "./thread-search";

const THREADS = [
  fakeTask("notes", { title: "Old design notes" }),
  fakeTask("review", { title: "Design review", projectId: "deleted" }),
  fakeTask("logo", { title: "Logo", projectId: "work" }),
];
const FOLDERS = [{ id: "work", name: "Design work" }];

test.each([
  { query: "", folders: FOLDERS, limit: 2, ids: [["logo"], ["notes"]] },
  { query: " DES", folders: FOLDERS, limit: 9, ids: [["logo"], ["review", "notes"]] },
  { query: "review", folders: FOLDERS, limit: 9, ids: [["review"]] },
  { query: "no", folders: [], limit: 9, ids: [["notes"]] },
])("'$query' lists $ids", ({ query, folders, limit, ids }) => {
  const groups = firstThreads(threadsByFolder(THREADS, folders, query), limit);
  expect(groups.map(({ threads }) => threads.map(({ threadId }) => threadId))).toEqual(ids);
});
