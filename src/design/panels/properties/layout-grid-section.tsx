import type { DesignLayoutGrid } from "@shared/design/types";
import { omitUndefined, roundTo, undefinedIfEmpty } from "@shared/design/values";
import { clamp } from "@shared/values/clamp";
import { Eye, EyeOff, Minus } from "lucide-react";
import { useStoredSwitch } from "@/lib/storage/stored-switch";
import { Button } from "@/ui";
import { toggleLayoutGrids } from "../../actions/canvas-aids";
import { MOD_LABEL } from "../../chrome/keyboard";
import { layoutGridsShown } from "../../model/canvas-aids";
import { optionLabel } from "../../model/css-values";
import { DEFAULT_GRID_COLUMNS, DEFAULT_GRID_ROWS, DEFAULT_SQUARE_GRID } from "../../model/layout/layout-grid";
import { useDesignSession } from "../../session-context";
import { IconToggle, SwitchRow } from "../controls/choice-fields";
import { NumberField } from "../controls/number-fields";
import { Section } from "./section";
import type { BoardSectionProps } from "./section-props";

const SHORTCUT = `${MOD_LABEL}G`;
const DEFAULT_BANDS = { columns: DEFAULT_GRID_COLUMNS, rows: DEFAULT_GRID_ROWS };
const BAND_FIELDS = [
  { field: "count", min: 1, max: 100 },
  { field: "gutter", min: 0, max: 1000 },
  { field: "margin", min: 0, max: 2000 },
] as const;

type ChangeGrid = (fields: DesignLayoutGrid, key: string) => void;

export function LayoutGridSection({ board, onBoard }: BoardSectionProps) {
  const session = useDesignSession();
  const isShown = useStoredSwitch(layoutGridsShown);
  const grid = board.layoutGrid ?? {};
  const toggleVisibility = () => toggleLayoutGrids(session);
  const change: ChangeGrid = (fields, key) => {
    onBoard({ layoutGrid: undefinedIfEmpty(omitUndefined({ ...grid, ...fields })) }, `grid:${key}`);
    if (!isShown) toggleVisibility();
  };
  const setSquare = (square: number | undefined) => change({ square }, "square");

  return (
    <Section
      title="Layout grid"
      action={
        <IconToggle
          label={`${isShown ? "Hide layout grids" : "Show layout grids"} (${SHORTCUT})`}
          icon={isShown ? <Eye /> : <EyeOff />}
          active={isShown}
          onClick={toggleVisibility}
        />
      }
    >
      <BandFields kind="columns" grid={grid} onChange={change} />
      <BandFields kind="rows" grid={grid} onChange={change} />
      {grid.square === undefined ? (
        <AddButton text="+ Square grid" onClick={() => setSquare(DEFAULT_SQUARE_GRID)} />
      ) : (
        <div className="-me-1.5 grid grid-cols-[1fr_auto] gap-1">
          <WholeField label="Square grid" value={grid.square} min={2} max={1000} onCommit={setSquare} />
          <IconToggle label="Remove square grid" icon={<Minus />} onClick={() => setSquare(undefined)} />
        </div>
      )}
      {board.layoutGrid && (
        <SwitchRow
          label="Show layout grids"
          detail={`On every artboard · ${SHORTCUT}`}
          checked={isShown}
          onChange={toggleVisibility}
        />
      )}
    </Section>
  );
}

function BandFields({
  kind,
  grid,
  onChange,
}: {
  kind: "columns" | "rows";
  grid: DesignLayoutGrid;
  onChange: ChangeGrid;
}) {
  const bands = grid[kind];
  const name = optionLabel(kind);
  if (!bands) return <AddButton text={`+ ${name}`} onClick={() => onChange({ [kind]: DEFAULT_BANDS[kind] }, kind)} />;
  return (
    <fieldset aria-label={name} className="grid min-w-0 grid-cols-2 gap-x-2 gap-y-1.5">
      <div className="col-span-2 -me-1.5 flex items-center justify-between text-sm">
        {name}
        <IconToggle label={`Remove ${kind}`} icon={<Minus />} onClick={() => onChange({ [kind]: undefined }, kind)} />
      </div>
      {BAND_FIELDS.map(({ field, min, max }) => (
        <WholeField
          key={field}
          label={optionLabel(field)}
          value={bands[field]}
          min={min}
          max={max}
          onCommit={(value) => onChange({ [kind]: { ...bands, [field]: value } }, `${kind}:${field}`)}
        />
      ))}
    </fieldset>
  );
}

function AddButton({ text, onClick }: { text: string; onClick: () => void }) {
  return (
    <Button variant="plain" className="-my-1 -ms-2.5 self-start text-sm" onClick={onClick}>
      {text}
    </Button>
  );
}

interface WholeFieldProps {
  readonly label: string;
  readonly value: number;
  readonly min: number;
  readonly max: number;
  readonly onCommit: (value: number) => void;
}

/** A field for whole numbers. Input is rounded and clamped; text that is not a number is ignored. */
function WholeField({ label, value, min, max, onCommit }: WholeFieldProps) {
  function commit(text: string | null) {
    const typed = Number.parseFloat(text ?? "");
    const whole = clamp(roundTo(typed, 0), min, max);
    if (!Number.isNaN(typed) && whole !== value) onCommit(whole);
  }
  return <NumberField label={label} value={String(value)} onCommit={commit} />;
}
