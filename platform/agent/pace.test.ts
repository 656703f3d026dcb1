import { expect, test } from "vitest";
import { streamPieces } from "./pace";

test("a pause that becomes shorter ends early, and an aborted one ends at once", async () => {
  const said: string[] = [];
  const stop = new AbortController();
  let pause = 600_000;
  const stream = streamPieces(
    ["one", "two", "three"],
    () => pause,
    stop.signal,
    (piece) => {
      said.push(piece);
      if (piece === "two") {
        pause = 600_000;
        stop.abort(new Error("stopped"));
      }
    },
  );
  pause = 0;
  await expect(stream).rejects.toThrow();
  expect(said).toEqual(["one", "two"]);
});
