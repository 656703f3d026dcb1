import { translate } from "@/lib/language/translate";

export function countLines(text: string): number {
  let count = 1;
  for (let at = text.indexOf("\n"); at >= 0; at = text.indexOf("\n", at + 1)) count++;
  return count;
}

export function lineCountLabel(count: number): string {
  return count === 1 ? translate("chat.code.line") : translate("chat.code.lines", { count });
}
