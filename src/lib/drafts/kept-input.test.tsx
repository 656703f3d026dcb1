// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { z } from "zod";
import { type KeptInput, useKeptInput } from "./kept-input";

vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);

let field: KeptInput<string>;

function Field({ id, saved }: { readonly id: string; readonly saved: string }) {
  field = useKeptInput(id, saved, z.string());
  return null;
}

test("what was typed comes back with its field, until it was saved or discarded", async () => {
  const root = createRoot(document.createElement("div"));
  const show = (id?: string, saved = "old") => act(async () => root.render(id && <Field id={id} saved={saved} />));
  await show("goal 1");
  await act(async () => field.change("new"));
  await show();
  await show("goal 2");
  expect(field).toMatchObject({ value: "old", isChanged: false });
  await show("goal 1", "changed elsewhere");
  expect(field).toMatchObject({ value: "new", isChanged: true });
  await act(async () => field.end());
  expect(field).toMatchObject({ value: "changed elsewhere", isChanged: false });
});
