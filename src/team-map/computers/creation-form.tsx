import type { FormEvent } from "react";
import { useObservable } from "@/lib/observable/observable";
import { Button, Field, TextField } from "@/ui";
import { CREATION, type TeamComputers } from "./team-computers";

const MAX_NAME_LENGTH = 60;

/** Creates a computer. Its name is kept while the form is closed. */
export function CreationForm({ computers }: { readonly computers: TeamComputers }) {
  const { list, running, newName } = useObservable(computers);
  const isBusy = running !== undefined;

  function submit(event: FormEvent) {
    event.preventDefault();
    void computers.createComputer();
  }
  return (
    <form className="rounded-lg border bg-card p-3" onSubmit={submit}>
      <Field
        label="New Box computer"
        help="This creates a cloud computer in your connected Box account. Your Box plan and usage charges apply. It stays unassigned until you choose a team."
      >
        {(id) => (
          <TextField
            id={id}
            autoFocus
            maxLength={MAX_NAME_LENGTH}
            placeholder="e.g. Engineering desktop"
            disabled={isBusy}
            value={newName}
            onChange={({ target }) => computers.change({ newName: target.value })}
          />
        )}
      </Field>
      <div className="mt-3 flex justify-end gap-2">
        <Button disabled={isBusy} onClick={() => computers.change({ isFormOpen: false })}>
          Cancel
        </Button>
        <Button
          type="submit"
          variant="accent"
          busy={running === CREATION}
          disabled={isBusy || !list?.configured || newName.trim() === ""}
        >
          Create Box
        </Button>
      </div>
    </form>
  );
}
