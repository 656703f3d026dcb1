import { translate } from "../language/translate";

/** The title to show. A thread has an empty one until its first message names it. */
export function threadTitle({ title }: { readonly title: string }): string {
  return title.trim() || translate("task.newShort");
}
