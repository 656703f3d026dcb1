import { expect, test } from "vitest";
import { createBoardReceiver, createBoardSender } from "./board-transfer";
import type { DesignNode } from "./types";

function frame(id: string, ...children: DesignNode[]): DesignNode {
  return { id, type: "frame", name: id, style: {}, children };
}

function connectReceiver() {
  const link = { receive: createBoardReceiver(), message: "", tree: undefined as unknown };
  const send = createBoardSender(async (...parameters) => {
    link.message = JSON.stringify(parameters);
    const [boardId, delta, revision] = JSON.parse(link.message);
    link.tree = link.receive(boardId, delta, revision);
  });
  return { link, send };
}

const [untouched, leaf] = [frame("untouched", frame("inside")), frame("leaf")];
const first = frame("root", untouched, frame("card", leaf));

test("each tree arrives whole, although unchanged branches are sent only once", async () => {
  const { link, send } = connectReceiver();
  await send("home", first);
  const edits = [
    frame("root", untouched, frame("card", { ...leaf, name: "Renamed" })),
    frame("root", frame("new"), frame("card"), leaf, untouched),
    frame("root", untouched),
    first,
  ];
  for (const tree of edits) {
    await send("about", frame("root", leaf));
    await send("home", tree);
    expect(link.tree).toEqual(tree);
    expect(link.message).not.toContain("untouched");
  }
});

test("a delta against an unknown base is refused, and the retry sends the whole tree", async () => {
  const { link, send } = connectReceiver();
  await send("home", first);
  link.receive = createBoardReceiver();
  const edited = frame("root", untouched);
  await expect(send("home", edited)).rejects.toThrow("An earlier change to that artboard is missing");
  await send("home", edited);
  expect(link.tree).toEqual(edited);
});
