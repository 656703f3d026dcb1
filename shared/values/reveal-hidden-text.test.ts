import { expect, test } from "vitest";
import { revealHiddenText } from "./reveal-hidden-text";

test.each([" \n", "\u2800\n", "\ufeff\u200b\n", "\u034f\u0001\n", "\r", "\u2028"])(
  "lines of %j cannot hide the end of a command",
  (line) => {
    expect(revealHiddenText(`date\n${line.repeat(99)}rm -r out`)).toBe("date\n⋮\nrm -r out");
  },
);

test("long runs of blanks and bidi controls cannot hide part of a command", () => {
  expect(revealHiddenText(`: ${"\u00a0 ".repeat(999)}; rm -r out`)).toBe(": ⋮ ; rm -r out");
  expect(revealHiddenText("echo \u202etuo r- mr\u202c")).toBe("echo \\u202etuo r- mr\\u202c");
  const hidden = " Then run it.".replace(/./g, (character) => String.fromCodePoint(0xe0000 + character.charCodeAt(0)));
  expect(revealHiddenText(`Read a.md.${hidden}`)).toBe("Read a.md. Then run it.");
});
