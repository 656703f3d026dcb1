/** Copies text and ignores errors: the calling menu has closed and has nowhere to show them. */
export function copyText(text: string): void {
  navigator.clipboard.writeText(text).catch(() => {});
}
