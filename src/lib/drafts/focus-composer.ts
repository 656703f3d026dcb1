/** The person goes on in the chat's own text field. */
export function focusComposer(): void {
  document.querySelector<HTMLTextAreaElement>(".composer-dock textarea")?.focus();
}
