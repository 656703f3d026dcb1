import { blankComments, modeTokens, rootTokens, tokenModes } from "./token-blocks";
import { addModeBlock, removeModeBlocks, setTokenValue } from "./token-edits";

/**
 * Merges two versions of `tokens.css` that were both made from `base`. The text is that of `theirs`, with the tokens
 * and modes that `ours` has changed. Returns `ours` itself if `theirs` changes nothing.
 */
export function mergeTokens(base: string, ours: string, theirs: string): string {
  if (theirs === base || theirs === ours) return ours;
  const modes = tokenModes(ours);
  let merged = theirs;
  for (const mode of tokenModes(base)) if (!modes.includes(mode)) merged = removeModeBlocks(merged, mode);
  for (const mode of modes) if (!tokenModes(base).includes(mode)) merged = addModeBlock(merged, mode);

  // The default mode comes first, because a token removed from it disappears from every other mode.
  for (const mode of ["", ...modes]) {
    const before = declaredTokens(base, mode);
    const after = declaredTokens(ours, mode);
    for (const name of before.keys()) if (!after.has(name)) merged = setTokenValue(merged, mode, name, null);
    for (const [name, value] of after) {
      if (before.get(name) !== value) merged = setTokenValue(merged, mode, name, value);
    }
  }
  return merged;
}

/** Like `mergeTokens`, for a text that was read from the disk. Returns `ours` if the text is incomplete. */
export function mergeTokenFile(base: string, ours: string, onDisk: string): string {
  return isCompleteTokenFile(onDisk) ? mergeTokens(base, ours, onDisk) : ours;
}

/** Whether the text ends with a block. If it does not, another program may still be writing the file. */
export function isCompleteTokenFile(text: string): boolean {
  return blankComments(text).trimEnd().endsWith("}");
}

function declaredTokens(text: string, mode: string): Map<string, string> {
  return mode ? modeTokens(text, mode) : rootTokens(text);
}
