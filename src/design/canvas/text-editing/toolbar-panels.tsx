import { type FormEvent, useState } from "react";
import { Button, Tooltip } from "@/ui";
import { setLink } from "../../model/text/run-edits";
import { ColorPickerPopover, type ColorPreset } from "../../panels/controls/color-picker-popover";
import { FIELD_BOX, FieldInput, Swatch } from "../../panels/controls/field-box";
import type { SelectedWords, TextEditor } from "./text-editor";

interface PanelProps {
  readonly editor: TextEditor;
  readonly words: SelectedWords;
}

const TEXT_COLOR_SWATCHES: readonly ColorPreset[] = [
  { label: "Default", value: null },
  { label: "Black", value: "#111111" },
  { label: "Gray", value: "#6b6b6b" },
  { label: "Pink", value: "#e8407f" },
  { label: "Red", value: "#e5484d" },
  { label: "Orange", value: "#f76b15" },
  { label: "Green", value: "#30a46c" },
  { label: "Blue", value: "#0090ff" },
  { label: "Purple", value: "#8e4ec6" },
];

export function ColorPanel({ editor, words }: PanelProps) {
  const setColor = (color: string | null) => editor.styleWords({ color });
  return (
    <div className="flex flex-col gap-2">
      <div className="flex">
        {TEXT_COLOR_SWATCHES.map(({ label, value }) => (
          <Tooltip key={label} text={label}>
            <button
              type="button"
              aria-label={label}
              aria-pressed={value === words.color}
              className="inset-ring-accent grid size-6 place-items-center rounded-full aria-pressed:inset-ring-2"
              onClick={() => setColor(value)}
            >
              <Swatch color={value ?? "transparent"} className="size-4 rounded-full!" />
            </button>
          </Tooltip>
        ))}
      </div>
      <ColorPickerPopover label="Color" value={words.color} onChange={setColor} />
    </div>
  );
}

export function LinkPanel({ editor, words }: PanelProps) {
  const [address, setAddress] = useState(words.href ?? "");

  function submit(event: FormEvent) {
    event.preventDefault();
    editor.changeWords((runs, range) => setLink(runs, range, address));
    editor.closePanel();
  }

  return (
    <form className="flex gap-2" onSubmit={submit}>
      <div className={`${FIELD_BOX} w-48`}>
        <FieldInput
          autoFocus
          aria-label="Link address"
          placeholder="https://"
          value={address}
          onChange={(event) => setAddress(event.target.value)}
        />
      </div>
      <Button type="submit" variant="accent">
        {address.trim() ? "Link" : "Remove"}
      </Button>
    </form>
  );
}
