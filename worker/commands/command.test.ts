import { expect, test } from "vitest";
import { argumentsForCmd } from "./command";

const LINE = 'move "C:\\My bills\\a b.pdf" "C:\\Done"';

test.each([
  { command: "cmd", args: ["/d", "/c", LINE], sent: ["/d", "/s", "/c", `"chcp 65001 >nul & ${LINE}"`] },
  { command: "C:\\Windows\\System32\\CMD.EXE", args: ["/C", "dir"], sent: ["/s", "/c", '"chcp 65001 >nul & dir"'] },
  { command: "cmd", args: ["/c", "type", "a b.txt"], sent: undefined }, // separate arguments, which Node.js quotes
  { command: "python", args: ["/c", LINE], sent: undefined },
])("on Windows, the line for $command $args keeps its quotes", ({ sent, ...line }) => {
  expect(argumentsForCmd(line)).toEqual(sent);
});
