import { modeLabel, tokenTables } from "../../model/tokens/token-modes";
import { DropdownField } from "../controls/choice-fields";
import { LabeledRow } from "../properties/section";
import type { BoardSectionProps } from "../properties/section-props";
import { useTokens } from "./use-tokens";

export function ArtboardModePicker({ board, onBoard }: Pick<BoardSectionProps, "board" | "onBoard">) {
  const { modes } = tokenTables(useTokens());
  if (modes.length === 0) return null;
  return (
    <LabeledRow label="Mode">
      <DropdownField
        label="Mode"
        value={modes.find((mode) => mode === board.mode) ?? ""}
        options={["", ...modes].map((value) => ({ value, label: modeLabel(value) }))}
        onChange={(mode) => onBoard({ mode: mode || undefined }, "board-mode")}
      />
    </LabeledRow>
  );
}
