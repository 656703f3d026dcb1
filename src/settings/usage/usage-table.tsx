import type { ReactNode } from "react";
import { translate } from "@/lib/language/translate";
import { formatCostUsd, formatTokenCount } from "@/lib/usage/usage";

interface UsageRow {
  readonly key: string;
  readonly label: ReactNode;
  readonly labelHint?: string;
  /** Null if it is unknown. */
  readonly turns: number | null;
  readonly tokens: number;
  readonly tokensHint?: string;
  readonly costUsd: number | null | undefined;
  /** The text after each figure, such as "+" if the usage may be higher. */
  readonly mark?: string;
  /** Whether the cost leaves out turns that have no price. */
  readonly isCostPartial?: boolean;
  readonly billableUsd?: number | null;
}

interface Columns {
  readonly showsCost: boolean;
  readonly showsBillable?: boolean;
}

interface ShownColumns extends Columns {
  readonly showsTokens: boolean;
}

interface UsageTableProps extends Columns {
  /** The header of the first column. */
  readonly heading: string;
  readonly rows: readonly UsageRow[];
  readonly total: UsageRow;
}

export function UsageTable({ heading, rows, total, ...others }: UsageTableProps) {
  // Not every engine reports token counts; a column of zeros would be wrong.
  const columns = { ...others, showsTokens: total.tokens > 0 };
  return (
    <table className="w-full whitespace-nowrap text-end [&_:is(td,th)+*]:pl-6 phone:[&_:is(td,th)+*]:pl-2.5">
      <thead className="text-ink-secondary text-xs">
        <tr className="*:pb-1.5 *:font-medium">
          <th className="text-start">{heading}</th>
          <th>{translate("usage.colTurns")}</th>
          {columns.showsTokens && <th>{translate("usage.colTokens")}</th>}
          {columns.showsCost && <th>{translate("usage.colCost")}</th>}
          {columns.showsBillable && <th>{translate("usage.history.colBillable")}</th>}
        </tr>
      </thead>
      <tbody>
        {rows.map((row) => (
          <Row key={row.key} row={row} {...columns} />
        ))}
      </tbody>
      <tfoot className="font-semibold">
        <Row row={total} {...columns} />
      </tfoot>
    </table>
  );
}

function Row({ row, showsTokens, showsCost, showsBillable }: ShownColumns & { readonly row: UsageRow }) {
  const { turns, mark = "" } = row;
  return (
    <tr className="h-9 border-t">
      <th scope="row" title={row.labelHint} className="w-full max-w-0 truncate text-start [font-weight:inherit]">
        {row.label}
      </th>
      <td className="fact">{turns === null ? "—" : turns + mark}</td>
      {showsTokens && (
        <td className="fact" title={row.tokensHint}>
          {formatTokenCount(row.tokens) + mark}
        </td>
      )}
      {showsCost && <CostCell amount={row.costUsd} mark={row.isCostPartial ? "*" : mark} />}
      {showsBillable && <CostCell amount={row.billableUsd} />}
    </tr>
  );
}

function CostCell({ amount, mark = "" }: { readonly amount: number | null | undefined; readonly mark?: string }) {
  const cost = formatCostUsd(amount);
  return cost ? <td className="fact">{cost + mark}</td> : <td className="text-ink-secondary">—</td>;
}

export function TableNote({ children }: { readonly children: string }) {
  return <p className="mt-2 text-ink-secondary text-sm">{children}</p>;
}
