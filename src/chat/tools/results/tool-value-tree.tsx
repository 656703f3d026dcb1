import { Chip } from "@/ui";
import { ENTER_ANIMATION, staggerDelay } from "./enter-animation";
import { MoreLine } from "./more-line";
import { ToolValue } from "./tool-value";
import { humanizeKey, shapeOf, type ValueShape } from "./value-shape";

const SHOWN_CHIPS = 24;
const SHOWN_ROWS = 20;
const SHOWN_CARDS = 12;
const SHOWN_FIELDS = 16;

export interface ToolValueTreeProps {
  readonly value: unknown;
  readonly depth?: number;
}

/** Renders any JSON value readably: lists of similar records as tables, records as labelled fields. */
export function ToolValueTree({ value, depth = 0 }: ToolValueTreeProps) {
  const shape = shapeOf(value, depth);
  switch (shape.kind) {
    case "scalar":
      return <ToolValue value={shape.value} />;
    case "omitted":
      return <span className="text-ink-secondary">…</span>;
    case "chips":
      return <Chips {...shape} />;
    case "table":
      return <Table {...shape} />;
    case "cards":
      return <Cards {...shape} depth={depth} />;
    case "list":
      return (
        <div className="grid gap-1.5">
          <h4 className="font-medium text-ink-secondary text-xs">
            {humanizeKey(shape.name)} · {shape.values.length}
          </h4>
          <ToolValueTree value={shape.values} depth={depth + 1} />
        </div>
      );
    case "fields":
      return (
        <dl className="grid grid-cols-[minmax(4rem,auto)_minmax(0,1fr)] gap-x-4 gap-y-1.5">
          {shape.fields.slice(0, SHOWN_FIELDS).map(([name, field], index) => (
            <div
              key={name}
              className={`col-span-2 grid grid-cols-subgrid ${ENTER_ANIMATION}`}
              style={staggerDelay(index)}
            >
              <dt className="text-ink-secondary">{humanizeKey(name)}</dt>
              <dd className="min-w-0">
                <ToolValueTree value={field} depth={depth + 1} />
              </dd>
            </div>
          ))}
        </dl>
      );
  }
}

type ShapeOf<Kind extends ValueShape["kind"]> = Extract<ValueShape, { readonly kind: Kind }>;

function Chips({ values }: ShapeOf<"chips">) {
  if (values.length === 0) return <span className="text-ink-secondary">None</span>;
  const hidden = values.length - SHOWN_CHIPS;
  return (
    <span className="flex flex-wrap gap-1">
      {values.slice(0, SHOWN_CHIPS).map((value, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the list is static
        <span key={index} className={`max-w-full ${ENTER_ANIMATION}`} style={staggerDelay(index)}>
          <Chip className="bg-raised">
            <span className="truncate">{String(value)}</span>
          </Chip>
        </span>
      ))}
      {hidden > 0 && <Chip>+{hidden}</Chip>}
    </span>
  );
}

function Table({ columns, rows }: ShapeOf<"table">) {
  return (
    <div className="grid gap-2 overflow-x-auto">
      <table className="w-full">
        <thead>
          <tr>
            {columns.map((column) => (
              <th key={column} className="py-1 pe-4 text-start font-medium text-ink-secondary text-sm">
                {humanizeKey(column)}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.slice(0, SHOWN_ROWS).map((row, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the list is static
            <tr key={index} className={`border-t ${ENTER_ANIMATION}`} style={staggerDelay(index)}>
              {columns.map((column) => (
                <td key={column} className="max-w-64 truncate py-1 pe-4">
                  <ToolValueTree value={row[column]} />
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
      <MoreLine count={rows.length - SHOWN_ROWS} />
    </div>
  );
}

function Cards({ values, depth }: ShapeOf<"cards"> & { readonly depth: number }) {
  return (
    <div className="grid gap-1.5">
      {values.slice(0, SHOWN_CARDS).map((value, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the list is static
        <div key={index} className={`rounded-md bg-raised px-3 py-2 ${ENTER_ANIMATION}`} style={staggerDelay(index)}>
          <ToolValueTree value={value} depth={depth + 1} />
        </div>
      ))}
      <MoreLine count={values.length - SHOWN_CARDS} />
    </div>
  );
}
