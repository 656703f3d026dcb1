import { VARIABLE_NAME } from "@shared/design/ids";
import { DEFAULT_TOKEN_MODE } from "@shared/design/tokens/token-blocks";
import { useMemo } from "react";
import { findNestedInstanceKey } from "../../model/components/copy-ids";
import { withFields } from "../../model/layer-tree";
import { setLayerBinding } from "../../model/tokens/bindings";
import { modeLabel, tokenTables } from "../../model/tokens/token-modes";
import { tokenDisplayName, unquoteToken, variablesOfKind } from "../../model/tokens/variables";
import { DropdownField } from "../controls/choice-fields";
import { LabeledRow, Section } from "../properties/section";
import type { LayerSectionProps } from "../properties/section-props";
import { useTokens } from "./use-tokens";

const MAX_PREVIEW = 24;
const BINDINGS = [
  { kind: "text", variableKind: "string", row: "Text", label: "Text variable" },
  { kind: "visible", variableKind: "boolean", row: "Visible", label: "Visibility variable" },
] as const;

/**
 * The controls for a layer's variable bindings and mode. Renders nothing inside an instance, where both come from the
 * main component.
 */
export function LayerVariablesSection({ tree, node, onNode }: LayerSectionProps) {
  const tokens = useTokens();
  const { modes } = tokenTables(tokens);
  const bindings = useMemo(
    () => BINDINGS.map((binding) => ({ ...binding, options: variableOptions(tokens, binding.variableKind) })),
    [tokens],
  );
  const rows = bindings.filter(
    ({ kind, options }) => (kind !== "text" || node.type === "text") && (options.length > 0 || node.bind?.[kind]),
  );
  const showsMode = node.type === "frame" && (modes.length > 0 || node.mode);
  if ((rows.length === 0 && !showsMode) || findNestedInstanceKey(tree, node.id)) return null;

  const modeOptions = [...new Set([DEFAULT_TOKEN_MODE, ...modes])].map((value) => ({ value, label: modeLabel(value) }));
  return (
    <Section title="Variables">
      {rows.map(({ kind, row, label, options }) => (
        <LabeledRow key={kind} label={row}>
          <DropdownField
            label={label}
            value={node.bind?.[kind] ?? ""}
            options={[{ value: "", label: "Not bound" }, ...options]}
            onChange={(name) =>
              onNode((layer) => setLayerBinding(layer, kind, name || undefined), `bind-${kind}:${node.id}`)
            }
          />
        </LabeledRow>
      ))}
      {showsMode && (
        <LabeledRow label="Mode">
          <DropdownField
            label="Mode"
            value={node.mode ?? ""}
            options={[{ value: "", label: "From the parent" }, ...modeOptions]}
            onChange={(mode) => onNode((layer) => withFields(layer, { mode: mode || undefined }), `mode:${node.id}`)}
          />
        </LabeledRow>
      )}
    </Section>
  );
}

function variableOptions(tokens: string, kind: "string" | "boolean") {
  return variablesOfKind(tokens, kind)
    .filter(({ name }) => VARIABLE_NAME.test(name))
    .map(({ name, value }) => ({
      value: name,
      label: `${tokenDisplayName(name)} · ${unquoteToken(value).slice(0, MAX_PREVIEW)}`,
    }));
}
