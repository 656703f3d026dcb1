import { SwatchBook } from "lucide-react";
import { createColorStyle, tokensOfSelection } from "../../actions/styles";
import { colorStylesOf, isColorValue } from "../../model/tokens/color-styles";
import { referenceTo, resolveTokens, varNameOf } from "../../model/tokens/references";
import { tokenLabel } from "../../model/tokens/style-names";
import { tokenTables } from "../../model/tokens/token-modes";
import { RowButton } from "../left/row-controls";
import { ResolvedSwatch } from "./resolved-swatch";
import { TokenMenu, type TokenMenuContent } from "./token-menu";
import { useTokens, useTokenValues } from "./use-tokens";

const LABEL = "Color styles";

interface ColorStylePickerProps {
  readonly value: string;
  readonly onPick: (value: string) => void;
}

export function ColorStylePicker({ value, onPick }: ColorStylePickerProps) {
  const tokens = useTokens();
  const values = useTokenValues();
  const name = varNameOf(value) ?? "";
  const followed = isColorValue(tokenTables(tokens).defaults.get(name) ?? "") ? name : undefined;

  const create: TokenMenuContent["create"] = {
    action: "Create color style",
    detail: `From ${value}`,
    label: "Style name",
    placeholder: "Brand",
    run: (session, styleName) => onPick(createColorStyle(session, styleName, value)),
  };
  const detach: TokenMenuContent["detach"] = {
    title: "Detach style",
    detail: "Keep the color, stop following the style",
    run: (session) => onPick(resolveTokens(value, tokensOfSelection(session))),
  };
  const content = (): TokenMenuContent => ({
    heading: LABEL,
    choices: colorStylesOf(tokens).map(({ token, value: defaultColor }) => ({
      id: token,
      title: tokenLabel(token),
      detail: values.get(token) ?? defaultColor,
      icon: <ResolvedSwatch color={referenceTo(token)} />,
      selected: token === followed,
    })),
    emptyText: "No color styles yet. Save this color as one to use it anywhere.",
    onPick: (token) => onPick(referenceTo(token)),
    create: isColorValue(value) && !value.includes("var(") ? create : undefined,
    detach: followed ? detach : undefined,
  });

  return (
    <TokenMenu label={LABEL} align="end" content={content}>
      {(trigger) => (
        <RowButton
          label={followed ? `Color style: ${tokenLabel(followed)}` : LABEL}
          icon={SwatchBook}
          className={followed ? "-me-1.5 w-6 bg-accent-tint text-accent-text!" : "-me-1.5 w-6"}
          {...trigger}
        />
      )}
    </TokenMenu>
  );
}
