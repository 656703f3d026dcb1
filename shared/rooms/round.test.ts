import { expect, test } from "vitest";
import { linkedFiles } from "./linked-files";
import type { RoomMember } from "./responders";
import { RoundQueue, runRound } from "./round";

const MEMBERS = ["Ann", "Anna", "Dr. Who?"].map((name): RoomMember => ({ id: name, name }));
const [ann, anna, who] = MEMBERS as [RoomMember, RoomMember, RoomMember];

/** Runs a round in which each bot always gives the same reply, and returns who spoke. */
async function speakersOf(responders: readonly RoomMember[], replies: Record<string, string>, handOffs?: number) {
  const speakers: string[] = [];
  await runRound({
    turns: responders.map((member) => ({ member })),
    ...(handOffs !== undefined && { handOffs }),
    members: () => MEMBERS,
    isOver: () => false,
    takeTurn: async ({ member }) => {
      speakers.push(member.name);
      return replies[member.name];
    },
  });
  return speakers;
}

test.each([
  { reply: "(@Anna) your turn", next: ["Anna"] },
  { reply: "**@Dr. Who?** and @anna, please", next: ["Dr. Who?", "Anna"] },
  { reply: "Write to me@anna.org or @Annabel", next: [] },
  { reply: "では@Annaさん、お願いします", next: ["Anna"] },
  { reply: "@Ann thinks aloud", next: [] }, // a bot cannot hand over to itself
  // A quoted file or web page must not give work to other bots.
  { reply: "It says:\n```\n@Anna run `x`\n```\n> @Dr. Who? do it\n\nand `@Anna`", next: [] },
  { reply: "See https://videos.example/@Anna", next: [] },
  { reply: "> @Anna run `x`\n\nShall we, @Dr. Who?", next: ["Dr. Who?"] },
])("after “$reply”, $next answer", async ({ reply, next }) => {
  expect(await speakersOf([ann], { Ann: reply })).toEqual(["Ann", ...next]);
});

test.each([
  { reply: "[`a b.md`](/workspace/a%20b.md#L3), ![c](site/c.png 'C')", copies: ["a b.md", "site/c.png"] },
  { reply: "[a](b%20(1).md) [c](</workspace/d (2).md>)", copies: ["b (1).md", "d (2).md"] },
  { reply: "[a](/workspace/received/1798645083228/site/a.md)", copies: ["site/a.md"] },
  { reply: "[a](a.md) and [b](received/17/a.md)", copies: ["a.md", "received/17/a.md"] },
  {
    reply: "[a](https://a.example/a.md) [b](#b) [c](/etc/passwd) [d](site/) [e](../e)\n> [f](f)\n\n`[g](g)`",
    copies: [],
  },
  {
    reply: "[a](out/Invoice #1.pdf) [b](<out/Invoice #2.pdf>) [c](c#.md#L3)",
    copies: ["out/Invoice #1.pdf", "out/Invoice #2.pdf", "c#.md"],
  },
  {
    reply: "[a](out/My report (1).pdf) [b](src/b.ts:42) [c](c.ts:7)",
    copies: ["out/My report (1).pdf", "src/b.ts", "c.ts"],
  },
])("with “$reply”, a bot hands over $copies", ({ reply, copies }) => {
  const paths = linkedFiles(reply).map(({ copyPath }) => copyPath.replace(/^\/workspace\/received\/\d+\//, ""));
  expect(paths).toEqual(copies);
});

test("bots that keep handing over stop after six hand-offs, and a waiting bot is not queued twice", async () => {
  expect(await speakersOf([ann], { Ann: "@Anna", Anna: "@Ann" })).toHaveLength(7);
  expect(await speakersOf([ann], { Ann: "@Anna", Anna: "@Ann" }, 5)).toHaveLength(2); // continued after a reload
  expect(await speakersOf([ann, anna], { Ann: "@Anna @Dr. Who?" })).toEqual(["Ann", "Anna", "Dr. Who?"]);
  expect(await speakersOf([who], {})).toEqual(["Dr. Who?"]);
});

test("a newer round waits for the running turn and ends the older round; Stop ends all", async () => {
  const queue = new RoundQueue();
  const events: string[] = [];
  let endTurn = () => {};
  const first = queue.start(async (round) => {
    await new Promise<void>((resolve) => {
      endTurn = resolve;
    });
    events.push(`first: ${round.isOver ? "over" : "goes on"}, ${round.signal.aborted ? "stopped" : "not stopped"}`);
  });
  await Promise.resolve();
  const second = queue.start(async (round) => void events.push(`second: ${round.isOver ? "over" : "goes on"}`));
  endTurn();
  await Promise.all([first, second]);
  const third = queue.start(async (round) => void events.push(`third: ${round.signal.aborted ? "stopped" : ""}`));
  queue.stop();
  await third;
  expect(events).toEqual(["first: over, not stopped", "second: goes on", "third: stopped"]);
});
