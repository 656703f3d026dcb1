// @vitest-environment happy-dom
import { expect, test } from "vitest";
import type { Task } from "@/lib/records/task";
import { fakeBot, fakeTask } from "@/store/fake-backend";
import { parseFolderDrag, serializeFolderDrag } from "./folder-drag";
import { type ThreadTree, type TreeView, threadTree } from "./thread-tree";

const many = [..."123456789"].map((id) => fakeTask(id, { title: `Plan ${id}` }));
const folders = [
  { id: "trips", name: "Trips" },
  { id: "work", name: "Work" },
];

function tree(tasks: readonly Task[], view: Partial<TreeView> = {}): ThreadTree {
  const bot = fakeBot("b", { threadId: "open", tasks, projects: folders });
  return threadTree(bot, {}, { scope: "all", query: "", showAll: false, isSelected: true, ...view });
}

function summarizeTree({ openNow, folders: branches, loose, archived, count, isShortened }: ThreadTree): string {
  const joinedIds = (threads: readonly Task[]) => threads.map(({ threadId }) => threadId).join("");
  const inFolders = branches.map(({ folder, threads, shown }) => `${folder.id}:${joinedIds(shown)}/${threads.length}`);
  return [
    `now:${joinedIds(openNow)}`,
    ...inFolders,
    `loose:${joinedIds(loose)}`,
    `archived:${joinedIds(archived)}`,
    count,
    isShortened,
  ].join(" ");
}

test.each<[string, readonly Task[], Partial<TreeView>, string]>([
  ["six threads, and more on request", many, {}, "now: trips:/0 work:/0 loose:123456 archived: 9 true"],
  ["all threads after Show all", many, { showAll: true }, "now: trips:/0 work:/0 loose:123456789 archived: 9 false"],
  [
    "older threads that are in a folder",
    [...many, fakeTask("x", { projectId: "trips" }), fakeTask("y", { projectId: "gone" })],
    {},
    "now: trips:x/1 work:/0 loose:123456 archived: 11 true",
  ],
  [
    "archived threads only in the archived list",
    [fakeTask("a", { archivedAt: 1 }), fakeTask("b")],
    {},
    "now: trips:/0 work:/0 loose:b archived:a 2 false",
  ],
  [
    "open and waiting threads even outside the scope",
    [
      fakeTask("open", { ownership: "shared" }),
      fakeTask("w", { ownership: "automated", activity: "waiting-on-you" }),
      fakeTask("m", { projectId: "work" }),
      fakeTask("s", { projectId: "trips", ownership: "shared" }),
    ],
    { scope: "mine" },
    "now:openw work:m/1 loose: archived: 1 false",
  ],
  ["empty folders in every scope", [], { scope: "automated" }, "now:open trips:/0 work:/0 loose: archived: 0 false"],
  [
    "search matches by title or folder, archived or not",
    [...many, fakeTask("a", { title: "Planned", archivedAt: 1 }), fakeTask("t", { projectId: "trips" })],
    { query: "plan", scope: "shared" },
    "now: loose:123456 archived: 10 true",
  ],
  [
    "a folder whose name matches the search",
    [fakeTask("t", { projectId: "trips" })],
    { query: "trip" },
    "now: trips:t/1 loose: archived: 1 false",
  ],
  [
    "a new folder that the search does not match",
    [],
    { query: "plan", newFolderId: "work" },
    "now: work:/0 loose: archived: 0 false",
  ],
])("a tree shows %s", (_, tasks, view, shown) => {
  expect(summarizeTree(tree(tasks, view))).toBe(shown);
});

test("a folder can only be dropped among its own bot's folders", () => {
  const drag = serializeFolderDrag("b", "trips");
  expect([
    parseFolderDrag(drag, "b", ["trips"]),
    parseFolderDrag(drag, "other", ["trips"]),
    parseFolderDrag(drag, "b", ["work"]),
    parseFolderDrag("builtin:bots", "b", ["trips"]),
  ]).toEqual(["trips", undefined, undefined, undefined]);
});
