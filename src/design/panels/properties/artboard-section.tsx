import { MAX_POSITION, MAX_SIDE } from "@shared/design/limits";
import { normalizeName } from "@shared/design/values";
import { clamp } from "@shared/values/clamp";
import { Trash2 } from "lucide-react";
import { SegmentedControl } from "@/ui";
import { deleteBoards, deleteBoardsLabel } from "../../actions/boards";
import { useDesignSession, useEditorState } from "../../session-context";
import { IconToggle } from "../controls/choice-fields";
import { IntegerField } from "../controls/number-fields";
import { LabeledTextField } from "../controls/text-fields";
import { ArtboardModePicker } from "../tokens/artboard-mode-picker";
import { Section } from "./section";
import type { BoardSectionProps } from "./section-props";

const SIZE_PRESETS = [
  { label: "Zoravar", width: 1440, height: 900 },
  { label: "Laptop", width: 1280, height: 800 },
  { label: "Tablet", width: 834, height: 1194 },
  { label: "Phone", width: 390, height: 844 },
];

export function ArtboardSection({ board, onBoard }: BoardSectionProps) {
  const session = useDesignSession();
  const selected = useEditorState(({ selection }) => selection?.boards);
  const ids = selected ?? [board.id];
  const remove = (
    <IconToggle label={deleteBoardsLabel(ids.length)} icon={<Trash2 />} onClick={() => deleteBoards(session, ids)} />
  );
  return (
    <Section title="Artboard" action={remove}>
      <LabeledTextField
        label="Name"
        value={board.name}
        onCommit={(text) => onBoard({ name: normalizeName(text, board.name) }, "board-name")}
      />
      <ArtboardModePicker board={board} onBoard={onBoard} />
    </Section>
  );
}

/**
 * The position and size of a board. Values are limited to the format's bounds, so that they are the same after
 * reopening the design.
 */
export function BoardSizeSection({ board, onBoard }: BoardSectionProps) {
  const sizeSetter = (side: "width" | "height") => (length: number) =>
    onBoard({ [side]: Math.min(length, MAX_SIDE) }, "board-size");
  const offsetSetter = (axis: "x" | "y") => (offset: number) =>
    onBoard({ [axis]: clamp(offset, -MAX_POSITION, MAX_POSITION) }, "board-move");
  const current = SIZE_PRESETS.find(({ width, height }) => width === board.width && height === board.height);

  function applyPreset(label: string) {
    const preset = SIZE_PRESETS.find((candidate) => candidate.label === label);
    if (preset) onBoard({ width: preset.width, height: preset.height }, "board-size");
  }

  return (
    <Section title="Size">
      <div className="grid grid-cols-2 gap-2">
        <IntegerField label="W" min={1} value={board.width} onCommit={sizeSetter("width")} />
        <IntegerField label="H" min={1} value={board.height} onCommit={sizeSetter("height")} />
        <IntegerField label="X" value={board.x} onCommit={offsetSetter("x")} />
        <IntegerField label="Y" value={board.y} onCommit={offsetSetter("y")} />
      </div>
      <SegmentedControl
        variant="dense"
        label="Size preset"
        options={SIZE_PRESETS.map(({ label, width, height }) => ({
          value: label,
          label,
          title: `${width} × ${height}`,
        }))}
        value={current?.label ?? ""}
        onChange={applyPreset}
      />
    </Section>
  );
}
