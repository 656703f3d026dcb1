export interface Accelerator {
  readonly control: boolean;
  readonly alt: boolean;
  readonly shift: boolean;
  readonly command: boolean;
  /** A letter or digit in upper case, or a name such as "Space" or "F10". */
  readonly key: string;
}

/**
 * Parses a chord such as "Control+Alt+Space". "CmdOrCtrl", in full "CommandOrControl", is the Command key on macOS and
 * Control elsewhere.
 */
export function parseAccelerator(text: string, platform: string = process.platform): Accelerator {
  const parts = text.split("+");
  const key = parts.pop() ?? "";
  const hasModifier = (...names: readonly string[]) => parts.some((part) => names.includes(part));
  const isMac = platform === "darwin";
  const either = ["CmdOrCtrl", "CommandOrControl"];
  return {
    control: hasModifier("Control", "Ctrl", ...(isMac ? [] : either)),
    alt: hasModifier("Alt"),
    shift: hasModifier("Shift"),
    command: hasModifier("Command", "Cmd", "Super", ...(isMac ? either : [])),
    key: key.length === 1 ? key.toUpperCase() : key,
  };
}
