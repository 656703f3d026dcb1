import { expect, test, vi } from "vitest";
import { escapeConsoleOutput } from "./safe-output";

test("texts from others reach the terminal without its control codes, and cannot pass for another line", () => {
  const warn = vi.fn();
  const output = { log: vi.fn(), info: vi.fn(), warn, error: vi.fn() };
  escapeConsoleOutput(output);
  output.warn(
    "[%s] %s",
    "page",
    "a\x1b]0;title\x07\x9b2J\rb\nOrvane is ready: http://evil.example",
    new Error("\x1b[2J").message,
  );
  expect(warn).toHaveBeenCalledWith(
    "%s",
    "[page] a\\x1b]0;title\\x07\\x9b2J\\x0db\n    Orvane is ready: http://evil.example \\x1b[2J",
  );
});
