/**
 * A field keeps its steps of undo when it is given another text, and would work them into that: words of another thread,
 * or of a sent message. After `beginAnew`, undo ends at the text that stands there, and only what it took is redone.
 */
export function guardHistory(field: HTMLTextAreaElement): { beginAnew(): void; end(): void } {
  let first: string | undefined;
  let canUndo = true;
  let undone = 0;
  /** The text before the edit that is under way, if that is surely a step of its own. */
  let beforeStep: string | undefined;
  /** What the person has wiped out, back to the first text: undo passes that on its way to them. */
  let wiped: string[] = [];

  function refuseEarlier(event: InputEvent): void {
    const isRedo = event.inputType === "historyRedo";
    const isEarlier = event.inputType === "historyUndo" ? !canUndo : isRedo && undone === 0;
    if (first !== undefined && isEarlier) event.preventDefault();
    beforeStep = isRedo || field.selectionStart !== field.selectionEnd ? field.value : undefined;
  }
  function count(event: Event): void {
    const step = event instanceof InputEvent ? event.inputType : "";
    if (step === "historyUndo") {
      if (field.value === wiped.at(-1)) wiped.pop();
      canUndo = field.value !== first || wiped.length > 0;
      undone += 1;
    } else {
      if (beforeStep !== undefined && field.value === first) wiped.push(beforeStep);
      canUndo = true;
      undone = step === "historyRedo" ? undone - 1 : 0;
    }
    beforeStep = undefined;
  }

  const ending = new AbortController();
  const { signal } = ending;
  field.addEventListener("beforeinput", refuseEarlier, { signal });
  field.addEventListener("input", count, { signal });
  return {
    beginAnew() {
      first = field.value;
      canUndo = false;
      undone = 0;
      wiped = [];
    },
    end: () => ending.abort(),
  };
}
