import { expect, test } from "vitest";
import type { ChatMessage } from "@/lib/records/message";
import type { ToolCall } from "@/lib/records/tool-call";
import {
  isRunStaged,
  runGoal,
  showVerificationRun,
  summarizeVerification,
  verificationSkillPrompt,
  verificationSteps,
} from "./verification-run";
import { verificationStepOf } from "./verification-step";

test.each([
  ["cd app && NODE_ENV=x control:deploy --env prod --dry-run status", "status (verified) (dry run)"],
  ["npm run -s control:check", "control:check (verified)"],
  ["ls | node --no-warnings scripts/control-site.mjs", "control-site.mjs (verified)"],
  ["ls -la; cat 'a.txt' | grep tea", undefined],
  ["git status && sudo -u ann git -C repo push --dry-run", "git push (dry run)"],
  ["npm run build", "npm build"],
  ["timeout 10 /usr/bin/make all", "make"],
  ["curl https://a.example", undefined],
  ["curl -XPOST https://a.example", "curl"],
  ["curl --request=put https://a.example", "curl"],
  ["wget -O a.html https://a.example", "wget"],
  ["gh -R a/b pr view 3", undefined],
  ["gh pr merge 3", "gh pr"],
  ["gh api repos -f a=b", "gh api"],
  ["sed -n 1p a.txt", undefined],
  ["sed -i.bak s/a/b/ a.txt", "sed"],
])("%s is the step %s", (command, expected) => {
  const step = verificationStepOf(command);
  const marks = step && `${step.label}${step.verified ? " (verified)" : ""}${step.dryRun ? " (dry run)" : ""}`;
  expect(marks).toBe(expected);
});

const asked: ChatMessage = { id: "ask", role: "user", at: 1, kind: "text", text: " Ship it \nplease" };
const steer: ChatMessage = { ...asked, id: "steer", text: "Hurry", steered: true };
const toolMessage = (id: string, tool: Omit<ToolCall, "name">, name = "bash"): ChatMessage => {
  return { id, role: "bot", at: 1, kind: "activity", tool: { name, ...tool } };
};

test("the latest turn's steps are summarised and turned into a skill prompt, also those before a steer", () => {
  const messages = [
    toolMessage("old", { ok: true, summary: "mkdir old" }),
    asked,
    toolMessage("read", { ok: true, summary: "notes.txt" }, "read"),
    toolMessage("look", { ok: true, input: "ls" }),
    toolMessage("make", { ok: false, summary: "Builds the site", input: "make site" }),
    steer,
  ];
  expect(showVerificationRun(verificationSteps(messages))).toBe(false);

  const run = verificationSteps([
    ...messages,
    toolMessage("dry", { ok: true, input: "git push --dry-run" }),
    toolMessage("check", { ok: true, input: "control:check all" }),
  ]);
  expect(showVerificationRun(run)).toBe(true);
  expect(summarizeVerification(run)).toBe("3 steps · 1 verified · 1 failed · 1 dry run");
  expect(verificationSkillPrompt(run, runGoal(messages)).split("\n")).toEqual([
    "Create a verification skill from the run below.",
    "Goal: Ship it",
    expect.stringContaining("Do not re-run these steps"),
    "",
    "✗ make — make site",
    "[dry run] git push — git push --dry-run",
    "✓ all — control:check all (verified)",
    "",
    "",
  ]);
  expect(verificationSkillPrompt(run.slice(0, 1), "")).toContain("Goal: the run below");

  const failed = verificationSteps([asked, toolMessage("check", { ok: false, input: "control:check all" })]);
  expect(showVerificationRun(failed)).toBe(true);
  expect(summarizeVerification(failed)).toBe("1 step · 1 failed");
});

test("a run is staged once the bot has proposed a skill after it began", () => {
  const run = [asked, toolMessage("make", { ok: true, input: "make" })];
  const card = { title: "Skill", subtitle: "", options: [], requestId: "r", tool: "skill" };
  const skillRequest = { action: "create", name: "a", source: "", preview: "", sha256: "" } as const;
  const proposal: ChatMessage = { id: "p", role: "bot", at: 2, kind: "options", card: { ...card, skillRequest } };
  const steps = verificationSteps(run);
  expect(isRunStaged([...run, { ...proposal, card }], steps)).toBe(false);
  expect(isRunStaged([...run, proposal], steps)).toBe(true);
  expect(isRunStaged([proposal, ...run], steps)).toBe(false);
});
