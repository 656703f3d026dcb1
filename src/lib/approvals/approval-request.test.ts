import { expect, onTestFinished, test } from "vitest";
import { setLanguage } from "@/lib/language/translate";
import type { ApprovalCard } from "@/lib/records/card";
import { canApproveTogether, pendingApprovals, shownApprovals } from "./approval-request";
import { approvalActionLabel, approvalLabel, approvalMeaningText, approvalQuestion } from "./approval-texts";
import { spokenApprovalPrompt } from "./spoken-approval";

function card(tool: string, subtitle: string, fields: Partial<ApprovalCard> = {}): ApprovalCard {
  return { title: "", subtitle, options: ["Allow", "Deny"], requestId: tool, tool, ...fields };
}

function row(id: string, fields: Partial<ApprovalCard> = {}, parentId: string | null = null) {
  const asked = card("bash", "date", { requestId: id, ...fields });
  return { id, role: "bot", kind: "options", at: 1, parentId, card: asked } as const;
}

test("only undecided requests are pending, and only those on the active branch are shown", () => {
  const question = { ...row("question"), card: { title: "Tea?", subtitle: "", options: [], requestId: "question" } };
  const messages = [row("a"), row("b", { answered: "Deny" }, "a"), row("c", { dismissed: true }, "b"), question];
  const side = row("side", {}, "a");
  const last = row("d", {}, "c");
  expect(pendingApprovals([...messages, side, last]).map(({ id }) => id)).toEqual(["a", "side", "d"]);
  expect(shownApprovals({ messages: [...messages, side, last], activeLeafId: "d" }).map(({ id }) => id)).toEqual([
    "a",
    "d",
  ]);
});

const routine = { routineRequest: { operation: { action: "pause" } } } as const;

test.each([
  { asked: card("bash", "npm test"), meaning: "runs this command on its own computer", together: true },
  { asked: card("bash", "npm test && rm -r out"), meaning: "something is removed.", together: false },
  {
    asked: card("bash", "orvane connectors call gmail send_email"),
    meaning: "this goes out from your Gmail now",
    together: false,
  },
  { asked: card("mcp__mail__send", ""), meaning: "this goes out from your account now", together: false },
  { asked: card("my_computer_click", "1, 2"), meaning: "uses your own computer", together: false },
  { asked: card("edit", ".orvane/skills/tea/SKILL.md"), meaning: "changes its own setup", together: true },
  { asked: card("manage_routine", "Report", routine), meaning: "goes ahead with this step", together: false },
])("$asked.tool of $asked.subtitle: $meaning", ({ asked, meaning, together }) => {
  expect(approvalMeaningText(asked)).toContain(meaning);
  expect(canApproveTogether(asked)).toBe(together);
});

test("describes a request in plain words", () => {
  expect(approvalActionLabel("mcp__notes__post_page")).toBe("post page");
  expect(approvalActionLabel("constructor")).toBe("constructor");
  expect(approvalActionLabel(undefined)).toBe("take an action");
  expect(approvalLabel(card("manage_routine", "", routine))).toBe("Confirm this routine change");
  expect(approvalQuestion(card("bash", "", { title: " Delete something? " }))).toBe("Delete something?");
  expect(approvalQuestion(card("bash", "", { title: "Allow this?" }))).toBeUndefined();
  expect(approvalQuestion(card("manage_routine", "", { title: "Pause it?", ...routine }))).toBeUndefined();
});

test("a tool's English name does not break a sentence in another language", async () => {
  onTestFinished(() => setLanguage("en"));
  await setLanguage("de");
  expect(spokenApprovalPrompt(card("mcp__mail__send_email", "To Bo"), "Ada")).toBe(
    "Ada möchte das Tool „send email“ verwenden. To Bo. Soll ich das erlauben?",
  );
});

test.each([
  [card("bash", "npm test"), "Ada wants to run a command. npm test. Should I allow it?"],
  [
    card("manage_routine", "", routine),
    "Ada asks: Confirm this routine? Review the schedule and instructions on screen. Should I confirm it?",
  ],
  [
    card("stage_skill", "", {
      title: "Keep how tea is made",
      skillRequest: { action: "create", name: "tea", source: "", preview: "", sha256: "" },
    }),
    "Ada asks: Keep how tea is made. Review the skill on screen. Should I enable it?",
  ],
  [
    card("setup", "", { title: "Delete Ben?", options: ["Delete"], teamSetupRequest: { deletion: true } }),
    "Ada: Delete Ben? Review the details and choose Delete or Cancel.",
  ],
])("%o is spoken as %s", (asked, sentence) => {
  expect(spokenApprovalPrompt(asked, "Ada")).toBe(sentence);
});
