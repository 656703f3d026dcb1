// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, expect, test, vi } from "vitest";
import { z } from "zod";
import type { Loading } from "@/lib/loading/use-loading";
import { usePolledRoomResource } from "./polled-resource";

interface Page {
  readonly texts: readonly string[];
}

const schema = z.object({ texts: z.array(z.string()) });

vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
afterEach(() => vi.useRealTimers());

interface ReaderProps {
  readonly path: string;
  readonly onRender: (resource: Loading<Page>) => void;
}

function Reader({ path, onRender }: ReaderProps) {
  onRender(usePolledRoomResource(path, schema, 3000));
  return null;
}

test("a poll without news renders nothing, and neither an older response nor another path's replaces the newest", async () => {
  vi.useFakeTimers();
  const responses: ((texts: readonly string[] | undefined) => Promise<void>)[] = [];
  vi.stubGlobal("fetch", () => {
    return new Promise<Response>((resolve) => {
      responses.push((texts) =>
        act(async () => resolve(texts ? Response.json({ texts }) : Response.json({}, { status: 500 }))),
      );
    });
  });
  const renders: Loading<Page>[] = [];
  const onRender = (resource: Loading<Page>) => void renders.push(resource);
  const root = createRoot(document.createElement("div"));
  const latestRender = () => renders.at(-1)?.loaded;
  const waitForPoll = () => act(() => vi.advanceTimersByTimeAsync(3000));

  await act(async () => root.render(<Reader path="/a" onRender={onRender} />));
  await responses[0]?.(["one"]);
  expect(latestRender()).toMatchObject({ status: "loaded", value: { texts: ["one"] } });
  const { length } = renders;
  await waitForPoll();
  await responses[1]?.(["one"]);
  expect(renders).toHaveLength(length);

  await waitForPoll();
  await waitForPoll();
  await responses[3]?.(["one", "two"]);
  await responses[2]?.(["one"]);
  expect(latestRender()?.value?.texts).toEqual(["one", "two"]);
  await waitForPoll();
  await responses[4]?.(undefined);
  expect(latestRender()).toMatchObject({ status: "failed", value: { texts: ["one", "two"] }, error: { status: 500 } });

  await waitForPoll();
  await act(async () => root.render(<Reader path="/b" onRender={onRender} />));
  expect(latestRender()).toEqual({ status: "loading" });
  await responses[5]?.(["late"]);
  expect(latestRender()).toEqual({ status: "loading" });
  await act(async () => root.unmount());
});
