import { expect, test } from "vitest";
import type { ActionKind, ApprovalMode, ApprovalRules } from "@/lib/records/approval";
import { actionPolicy } from "./action-policy";
import { classifyApproval } from "./classify-approval";

const long = `echo ${"nothing to see here ".repeat(20)}`;

test.each<[tool: string, detail: string | string[], kind: ActionKind, title: string]>([
  ["bash", "npm test", "run", "Run a command?"],
  ["bash", "rm -rf build", "delete", "Delete something?"],
  ["bash", "/bin/rm build.log", "delete", "Delete something?"],
  ["bash", `bash -lc "rm -rf build"`, "delete", "Delete something?"],
  ["bash", `${long}&& rm -rf /workspace`, "delete", "Delete something?"],
  ["bash", "find . -name '*.log' | xargs rm", "delete", "Delete something?"],
  ["bash", "git push origin main --force", "delete", "Delete something?"],
  ["bash", "git push origin +main", "delete", "Delete something?"],
  ["bash", "git push origin :old-branch", "delete", "Delete something?"],
  ["bash", "git push origin HEAD:main", "run", "Run a command?"],
  ["bash", `"rm" -rf build`, "delete", "Delete something?"],
  ["bash", `\\rm build.log`, "delete", "Delete something?"],
  ["bash", "{rm,-rf,build}", "delete", "Delete something?"],
  ["bash", "nuke=rm; $nuke -rf build", "delete", "Delete something?"],
  ["bash", "rm -rf build orvane connectors call notion find_page", "delete", "Delete something?"],
  ["bash", "rm -rf build zoravar.fs", "delete", "Delete something?"],
  ["bash", "git -C app clean -fd", "delete", "Delete something?"],
  ["bash", "git reset HEAD~1 --hard", "delete", "Delete something?"],
  ["bash", "git push; find . -name '*.log' -delete", "delete", "Delete something?"],
  ["bash", "git -C app branch; ls -d", "run", "Run a command?"],
  ["bash", `git commit -m "Clean up rm.txt"`, "run", "Run a command?"],
  ["bash", "docker run --rm app npm run format", "run", "Run a command?"],
  ["bash", "orvane connectors call gmail send_email '{}'", "send", "Send email with Gmail?"],
  ["bash", "zendrel connectors call google-drive 'trash_file'", "delete", "Trash file in Google Drive?"],
  ["bash", `orvane connectors call gmail.send_email '{"to":"ada"}'`, "send", "Send email with Gmail?"],
  ["bash", "orvane connectors call gmail.send_email now", "send", "Send email with Gmail?"],
  ["bash", "orvane connectors call cal.com send_invite '{}'", "send", "Send invite with Cal Com?"],
  ["bash", "date; orvane connectors call google-drive.trash_file", "delete", "Delete something?"],
  ["bash", "zendrel connectors call my-computer.fs.delete '{}'", "computer", "Use your computer?"],
  ["bash", "orvane connectors call notion find_page", "other", "Find page in Notion?"],
  ["bash", `orvane connectors call gmail send_email "zoravar.shell"`, "send", "Send email with Gmail?"],
  ["bash", "orvane connectors call gmail list | orvane connectors call gmail send_email", "send", "Send something?"],
  ["bash", "orvane routines create", "self", "Change its own setup?"],
  ["bash", "orvane skills list && npm test", "run", "Run a command?"],
  ["bash", String.raw`orvane memory add ${"$"}{x:=$'\x24\x28npm test\x29'}${"$"}{x@P}`, "run", "Run a command?"],
  ["pty_write", "orvane skills list\rnpm test\r", "run", "Run a command?"],
  ["edit", "src/app.ts", "edit", "Change a file?"],
  ["edit", ".zendrel/skills/tea/SKILL.md", "self", "Change its own setup?"],
  ["edit", "/workspace/.zendrel/skills/../../src/app.ts", "edit", "Change a file?"],
  ["apply_patch", [".zendrel/memory/tea.md", "src/app.ts"], "edit", "Change a file?"],
  ["apply_patch", [".zendrel/memory/tea.md", ".orvane\\agents\\ada.md"], "self", "Change its own setup?"],
  ["webfetch", "https://example.com", "web", "Open a web page?"],
  ["my-computer_click", "400, 300", "computer", "Use your computer?"],
  ["bash", "orvane connectors call my-computer zoravar.fs.read", "computer", "Use your computer?"],
  ["bash", "date && orvane connectors call my-computer screenshot", "computer", "Use your computer?"],
  ["connectors_call", `zoravar.shell "orvane connectors call notion find"`, "computer", "Use your computer?"],
  ["bash", `"orvane" connectors call gmail se''nd_email`, "send", "Send email with Gmail?"],
  ["mcp__tracker__create_issue", "", "other", "Use create issue?"],
  ["mcp__mail__delete_draft", "", "delete", "Delete something?"],
  ["mcp__files__deleteFile", "", "delete", "Delete something?"],
  ["mcp__mail__reply_to", "", "send", "Send something?"],
  ["calendar_lookup", "", "other", "Use calendar lookup?"],
])("%s of %s is %s: %s", (tool, detail, kind, title) => {
  expect(classifyApproval(tool, [detail].flat())).toMatchObject({ kind, title });
});

test.each(["git -x reset -x ", "git -x push ", "find ", "rm/", "orvane connectors call "])(
  "a misled bot cannot freeze the app with a long command of %j",
  (words) => {
    const before = process.cpuUsage();
    classifyApproval("bash", [words.repeat(200_000 / words.length)]);
    expect(process.cpuUsage(before).user / 1000).toBeLessThan(2000);
  },
);

test.each<[ApprovalMode, ApprovalRules | undefined, ActionKind, string]>([
  ["ask", undefined, "run", "ask"],
  ["ask", undefined, "self", "allow"],
  ["auto", undefined, "run", "allow"],
  ["edits", {}, "delete", "ask"],
  ["auto", { send: "allow" }, "send", "allow"],
  ["custom", undefined, "delete", "allow"],
  ["full", { run: "block" }, "run", "block"],
])("in %s with rules %o, %s means %s", (mode, rules, kind, choice) => {
  expect(actionPolicy(mode, rules, kind)).toBe(choice);
});
