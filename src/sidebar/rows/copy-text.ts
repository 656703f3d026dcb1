/** For a menu, which has no place to say that the clipboard refused. */
export function copyText(text: string): void {
  navigator.clipboard.writeText(text).catch(() => {});
}
