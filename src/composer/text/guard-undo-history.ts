/**
 * Limits a textarea's native undo history. The browser keeps its undo stack when `value` is set, so undo could bring
 * back text from another thread or a sent message. After `reset()`, undo stops at the current text and redo only
 * replays what was undone since.
 */
export function guardUndoHistory(field: HTMLTextAreaElement): { reset(): void; dispose(): void } {
  let baseline: string | undefined;
  let canUndo = true;
  let undone = 0;
  /**
   * The text before the current edit, if that edit is certain to be its own undo step (a redo, or replacing a
   * selection).
   */
  let beforeStep: string | undefined;
  /**
   * The texts that the user has edited back into the baseline text. While this is not empty, an undo that reaches the
   * baseline text has not reached the start of the history.
   */
  let revertedTexts: string[] = [];

  function blockEarlierSteps(event: InputEvent): void {
    const isRedo = event.inputType === "historyRedo";
    const isEarlier = event.inputType === "historyUndo" ? !canUndo : isRedo && undone === 0;
    if (baseline !== undefined && isEarlier) event.preventDefault();
    beforeStep = isRedo || field.selectionStart !== field.selectionEnd ? field.value : undefined;
  }
  function trackStep(event: Event): void {
    const step = event instanceof InputEvent ? event.inputType : "";
    if (step === "historyUndo") {
      if (field.value === revertedTexts.at(-1)) revertedTexts.pop();
      canUndo = field.value !== baseline || revertedTexts.length > 0;
      undone += 1;
    } else {
      if (beforeStep !== undefined && field.value === baseline) revertedTexts.push(beforeStep);
      canUndo = true;
      undone = step === "historyRedo" ? undone - 1 : 0;
    }
    beforeStep = undefined;
  }

  const controller = new AbortController();
  const { signal } = controller;
  field.addEventListener("beforeinput", blockEarlierSteps, { signal });
  field.addEventListener("input", trackStep, { signal });
  return {
    reset() {
      baseline = field.value;
      canUndo = false;
      undone = 0;
      revertedTexts = [];
    },
    dispose: () => controller.abort(),
  };
}
