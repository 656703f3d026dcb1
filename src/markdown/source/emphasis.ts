import { needsNoSpace } from "@shared/markdown/emphasis-without-spaces";

export interface MarkRoles {
  readonly canOpen: boolean;
  readonly canClose: boolean;
}

/**
 * Whether a delimiter such as `**` can open or close emphasis between these characters. It mirrors the parser's rules.
 */
export function emphasisRoles(mark: string, before: string | undefined, after: string | undefined): MarkRoles {
  const opens = !isBlank(after) && (!isPunctuation(after) || isBlank(before) || isPunctuation(before));
  const closes = !isBlank(before) && (!isPunctuation(before) || isBlank(after) || isPunctuation(after));
  if (mark === "_") {
    return {
      canOpen: opens && (!closes || isPunctuation(before)),
      canClose: closes && (!opens || isPunctuation(after)),
    };
  }
  return {
    canOpen: opens || (!isBlank(after) && needsNoSpace(before?.charCodeAt(0) ?? null)),
    canClose: closes || (!isBlank(before) && needsNoSpace(after?.charCodeAt(0) ?? null)),
  };
}

function isBlank(character: string | undefined): boolean {
  return character === undefined || /\s/.test(character);
}

function isPunctuation(character: string | undefined): boolean {
  return character !== undefined && /[\p{P}\p{S}]/u.test(character);
}
