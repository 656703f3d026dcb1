// @vitest-environment happy-dom
import { act, useCallback } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { useLoaded } from "./use-loading";
import { type ShellState, useShellState } from "./use-shell-state";

vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);

const root = createRoot(document.createElement("div"));
let shown: ShellState<string>;
let push: (state: string) => void;
let first: ReturnType<typeof pendingCall>;

const read = () => first.promise;
const subscribe = (listener: (state: string) => void) => {
  push = listener;
  return () => {};
};

function pendingCall() {
  let resolve = (_state: string) => {};
  let reject = (_error: Error) => {};
  const promise = new Promise<string>((...settle) => ([resolve, reject] = settle));
  return { promise, resolve, reject };
}

let loaded: ReturnType<typeof useLoaded<string>>;

function Loading({ call }: { readonly call: typeof first }) {
  loaded = useLoaded(useCallback(() => call.promise, [call]));
  return null;
}

function Probe() {
  shown = useShellState(read, subscribe);
  return null;
}

beforeEach(async () => {
  first = pendingCall();
  await act(async () => root.render(<Probe />));
});
afterEach(() => act(async () => root.render(null)));

test("a pushed state beats the answer of a request that began before it", async () => {
  await act(async () => push("pushed"));
  await act(async () => first.resolve("read"));
  expect(shown.state).toBe("pushed");
});

test("a request that begins after a pushed state replaces it", async () => {
  await act(async () => push("pushed"));
  await act(async () => shown.request(async () => "answer"));
  expect(shown.state).toBe("answer");
});

test("the newest of two requests wins, whichever answers first", async () => {
  const older = pendingCall();
  const newer = pendingCall();
  const requests = [older, newer].map(({ promise }) => shown.request(() => promise));
  await act(async () => newer.resolve("newer"));
  await act(async () => older.resolve("older"));
  await act(async () => first.resolve("read"));
  await Promise.all(requests);
  expect(shown.state).toBe("newer");
});

test("a failure that a pushed state has overtaken is not shown, but reaches the caller", async () => {
  const call = pendingCall();
  const request = shown.request(() => call.promise);
  await act(async () => push("pushed"));
  await act(async () => {
    call.reject(new Error("No connection"));
    await expect(request).rejects.toThrow("No connection");
  });
  expect(shown).toMatchObject({ state: "pushed", hasFailed: false });
});

test("a load that was replaced never shows, neither its old result nor its late one", async () => {
  const [finished, late, newest] = [pendingCall(), pendingCall(), pendingCall()];
  const renderCall = (call: typeof late) => act(async () => root.render(<Loading call={call} />));
  await renderCall(finished);
  await act(async () => finished.resolve("one"));
  expect(loaded).toEqual({ status: "loaded", value: "one" });
  await renderCall(late);
  expect(loaded).toEqual({ status: "loading" });
  await renderCall(newest);
  const error = new Error("newest");
  await act(async () => newest.reject(error));
  await act(async () => late.resolve("late"));
  expect(loaded).toEqual({ status: "failed", reason: "newest", error });
});
