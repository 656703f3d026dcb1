// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { z } from "zod";
import { type KeptEdit, type KeptInput, useKeptEdit, useKeptInput } from "./kept-input";
import { readEntry, writeEntry } from "./stored-entries";

vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);

let field: KeptInput<string>;

function Field({ id, saved }: { readonly id: string; readonly saved: string }) {
  field = useKeptInput(id, saved, z.string());
  return null;
}

let edit: KeptEdit;

function Edit({ id, saved }: { readonly id: string; readonly saved: string }) {
  edit = useKeptEdit(id, saved);
  return null;
}

test("what was typed comes back with its field, until it was saved or discarded", async () => {
  const root = createRoot(document.createElement("div"));
  const renderField = (id?: string, saved = "old") =>
    act(async () => root.render(id && <Field id={id} saved={saved} />));
  await renderField("goal 1");
  await act(async () => field.change("new"));
  await renderField();
  await renderField("goal 2");
  expect(field).toMatchObject({ value: "old", isChanged: false });
  await renderField("goal 1", "changed elsewhere");
  expect(field).toMatchObject({ value: "new", isChanged: true });
  await act(async () => field.discard());
  expect(field).toMatchObject({ value: "changed elsewhere", isChanged: false });
});

test("a field shows what another window has changed, and does not overwrite it", async () => {
  const root = createRoot(document.createElement("div"));
  await act(async () => root.render(<Field id="note" saved="" />));
  const typeElsewhere = (text: string) => {
    writeEntry("vym-kept-inputs", "note", text);
    window.dispatchEvent(new StorageEvent("storage", { key: "vym-kept-inputs" }));
  };
  typeElsewhere("from the other window");
  await act(() => vi.waitFor(() => expect(field.value).toBe("from the other window")));
  typeElsewhere("still typing there");
  await act(async () => field.change((text) => `${text}, and on`)); // such as a load that ends here
  expect(readEntry("vym-kept-inputs", "note")).toBe("still typing there, and on");
});

test("an edit remembers which text it replaces, also when its field comes back later", async () => {
  const root = createRoot(document.createElement("div"));
  const renderEdit = (saved?: string) => act(async () => root.render(saved && <Edit id="topic" saved={saved} />));
  const bases: unknown[] = [];
  const saveEdit = (status?: number) =>
    act(() =>
      edit
        .save(async (base) => {
          bases.push(base);
          if (status) throw Object.assign(new Error(), { status });
        })
        .catch(() => undefined),
    );
  await renderEdit("old");
  await act(async () => edit.change("mine"));
  await renderEdit();
  await renderEdit("theirs");
  await saveEdit(502);
  await act(async () => edit.change("mine!"));
  await saveEdit(409);
  await saveEdit(502); // the error has told the user about the conflicting text
  expect(bases).toEqual(["old", "old", undefined]);
  expect(edit).toMatchObject({ value: "mine!", isChanged: true });
  await saveEdit();
  expect(edit).toMatchObject({ value: "theirs", isChanged: false });

  writeEntry("vym-kept-inputs", "another topic", "typed"); // the format of earlier versions
  await act(async () => root.render(<Edit id="another topic" saved="old" />));
  expect(edit).toMatchObject({ value: "typed", isChanged: true });
});
