// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { beforeEach, expect, test, vi } from "vitest";
import { closeAllNotices, shownNotices } from "../notices/notices";
import { type Action, type ActionOptions, forgetSharedOperations, useAction } from "./use-action";

vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);

let action: Action<string>;

function Probe({ options }: { readonly options: ActionOptions<string> }) {
  action = useAction(options);
  return null;
}

const root = createRoot(document.createElement("div"));
const renderProbe = (options?: ActionOptions<string>) =>
  act(async () => root.render(options && <Probe options={options} />));
const notices = () => shownNotices.get().notices.map(({ title, text }) => `${title}: ${text}`);

beforeEach(async () => {
  await renderProbe();
  closeAllNotices();
  forgetSharedOperations();
});

test("an error shows in its component, or in a notice with a second try once the component is gone", async () => {
  const attempts: string[] = [];
  let fail = (_error: Error) => {};
  const startSave = (attemptId: string) => {
    attempts.push(attemptId);
    return new Promise<string>((_, reject) => {
      fail = reject;
    });
  };
  await renderProbe({ title: "Save" });
  await act(async () => void action.run(startSave));
  await act(async () => fail(new Error("No room")));
  expect([action.error, notices()]).toEqual(["No room", []]);

  await act(async () => void action.run(startSave));
  await renderProbe();
  await act(async () => fail(new Error("Offline")));
  expect(notices()).toEqual(["Save: Offline"]);
  await act(async () => shownNotices.get().notices[0]?.action?.run());
  expect(new Set(attempts).size).toBe(1);
  expect(attempts).toHaveLength(3);
});

test("nobody learns that reading failed for a component that is gone", async () => {
  await renderProbe({ isQuiet: true });
  let fail = (_error: Error) => {};
  await act(async () => void action.run(() => new Promise((_, reject) => (fail = reject))));
  await renderProbe();
  await act(async () => fail(new Error("Offline")));
  expect(notices()).toEqual([]);
});

test("a run with a key goes on without its component, which finds the run and its result when it comes back", async () => {
  const options = { key: "deploy b1 site", doneNotice: (text: string) => ({ title: "Deployed", text }) };
  const onDone = vi.fn();
  const runs = [0, 1].map(() => {
    let finish = (_result: string) => {};
    const promise = new Promise<string>((resolve) => {
      finish = resolve;
    });
    return { promise, finish };
  });
  for (const [index, { promise, finish }] of runs.entries()) {
    await renderProbe(options);
    await act(async () => void action.run(() => promise, onDone));
    await renderProbe();
    if (index === 0) await renderProbe(options);
    expect(action.isRunning).toBe(true);
    await act(async () => finish(`https://site-${index}`));
    await renderProbe(options);
    expect(action).toMatchObject({ isRunning: false, result: `https://site-${index}` });
  }
  expect(notices()).toEqual(["Deployed: https://site-1"]);
  expect(onDone).not.toHaveBeenCalled();
});

test("of the records that are saved during a run, the newest is saved last, and only its failure counts", async () => {
  await renderProbe({ title: "Save" });
  const saved: string[] = [];
  const pending: ((error?: Error) => void)[] = [];
  const saveRecord = (record: string) => () => {
    saved.push(record);
    return new Promise<string>((resolve, reject) => {
      pending.push((error) => (error ? reject(error) : resolve(record)));
    });
  };
  await act(async () => {
    for (const record of ["one", "two", "three"]) void action.runNext(saveRecord(record));
  });
  await renderProbe();
  await act(async () => pending.shift()?.(new Error("First")));
  expect([saved, notices()]).toEqual([["one", "three"], []]);
  await act(async () => pending.shift()?.(new Error("Last")));
  expect(notices()).toEqual(["Save: Last"]);
});
