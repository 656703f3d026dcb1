/**
 * A field keeps its steps of undo when it is given another text, and would work them into that: words of another thread,
 * or of a sent message. After `beginAnew`, undo ends at the text that stands there, and only what it took is redone.
 */
export function guardHistory(field: HTMLTextAreaElement): { beginAnew(): void; end(): void } {
  let first: string | undefined;
  let canUndo = true;
  let undone = 0;
  const ending = new AbortController();
  const { signal } = ending;
  const refuseEarlier = (event: InputEvent) => {
    const isEarlier = event.inputType === "historyUndo" ? !canUndo : event.inputType === "historyRedo" && undone === 0;
    if (first !== undefined && isEarlier) event.preventDefault();
  };
  const count = (event: Event) => {
    const step = event instanceof InputEvent ? event.inputType : "";
    canUndo = step !== "historyUndo" || field.value !== first;
    if (step === "historyUndo") undone += 1;
    else undone = step === "historyRedo" ? undone - 1 : 0;
  };
  field.addEventListener("beforeinput", refuseEarlier, { signal });
  field.addEventListener("input", count, { signal });
  return {
    beginAnew() {
      first = field.value;
      canUndo = false;
      undone = 0;
    },
    end: () => ending.abort(),
  };
}
