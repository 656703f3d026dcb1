import { translate } from "../language/translate";

/** A thread's title for display. The stored title is empty until the first message names the thread. */
export function threadTitle({ title }: { readonly title: string }): string {
  return title.trim() || translate("task.newShort");
}
