import { expect, test } from "vitest";
import { revealHiddenText } from "./reveal-hidden-text";

test("blank lines and bidi controls cannot hide part of a command", () => {
  expect(revealHiddenText(`date${" \n".repeat(99)}rm -r out`)).toBe("date \n⋮\nrm -r out");
  expect(revealHiddenText("echo \u202etuo r- mr\u202c")).toBe("echo \\u202etuo r- mr\\u202c");
});
