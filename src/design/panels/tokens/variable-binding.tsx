import { Hexagon, Unlink } from "lucide-react";
import { makeLength, setColorStyle, tokensOfSelection } from "../../actions/styles";
import type { DesignSession } from "../../model/session";
import { referenceTo, varNameOf } from "../../model/tokens/references";
import { tokenTables } from "../../model/tokens/token-modes";
import { tokenDisplayName, toVariableName, variablesOfKind } from "../../model/tokens/variables";
import { useDesignSession } from "../../session-context";
import { RowButton } from "../left/row-controls";
import { TokenMenu, type TokenMenuContent } from "./token-menu";
import { useTokens, useTokenValues } from "./use-tokens";

interface BindingProps {
  /** The CSS value of the field. */
  readonly value: string;
  /** Whether the field contains a length. Its variable then needs a unit, because browsers ignore plain numbers. */
  readonly px: boolean;
  /** Receives a `var()` reference or, after unbinding, the variable's value. Null removes the property. */
  readonly onPick: (value: string | null) => void;
}

/**
 * A button at the end of a field that binds the field to a variable. It is visible while the field is hovered or
 * focused; the field needs the class "group/field".
 */
export function BindVariableButton(binding: BindingProps) {
  const session = useDesignSession();
  const tokens = useTokens();
  return (
    <TokenMenu label="Variables" align="end" content={() => numberVariableMenu(session, tokens, binding)}>
      {(trigger) => (
        <RowButton
          label="Bind a variable"
          icon={Hexagon}
          className="absolute end-0.5 w-6 bg-inherit opacity-0 group-focus-within/field:opacity-100 group-hover/field:opacity-100 aria-expanded:opacity-100"
          {...trigger}
        />
      )}
    </TokenMenu>
  );
}

export function BoundVariableChip(binding: BindingProps) {
  const { value, onPick } = binding;
  const session = useDesignSession();
  const tokens = useTokens();
  const name = varNameOf(value) ?? "";
  const shownValue = useTokenValues().get(name);
  return (
    <>
      <TokenMenu label="Variables" content={() => numberVariableMenu(session, tokens, binding)}>
        {(trigger) => (
          <button
            type="button"
            title={shownValue ? `${name} = ${shownValue}` : name}
            className="h-6 min-w-6 flex-1 truncate rounded-xs bg-accent-tint px-1 text-start text-xs"
            {...trigger}
          >
            {tokenDisplayName(name)}
          </button>
        )}
      </TokenMenu>
      <RowButton
        label="Unbind variable"
        icon={Unlink}
        className="-ms-1.5 w-6 not-group-hover/field:not-group-focus-within/field:hidden"
        onClick={() => onPick(tokensOfSelection(session).get(name) ?? null)}
      />
    </>
  );
}

function numberVariableMenu(
  session: DesignSession,
  tokens: string,
  { value, px, onPick }: BindingProps,
): TokenMenuContent {
  const followed = varNameOf(value);
  const create: TokenMenuContent["create"] = {
    action: "Create variable",
    detail: `From ${value}`,
    label: "Variable name",
    placeholder: "space-md",
    toName: toVariableName,
    isTaken: (name) => tokenTables(tokens).defaults.has(name),
    run(_, name) {
      setColorStyle(session, name, value);
      onPick(referenceTo(name));
    },
  };
  const detach: TokenMenuContent["detach"] = {
    title: "Unbind variable",
    detail: "Keep the value, stop following the variable",
    run: () => onPick(tokensOfSelection(session).get(followed ?? "") ?? null),
  };
  return {
    heading: "Number variables",
    choices: variablesOfKind(tokens, "number").map(({ name, value: detail }) => ({
      id: name,
      title: tokenDisplayName(name),
      detail,
      selected: name === followed,
    })),
    emptyText: "No number variables yet. Make one from this value to use it anywhere.",
    onPick(name) {
      if (px) makeLength(session, name);
      onPick(referenceTo(name));
    },
    create: value.trim() && !value.includes("var(") ? create : undefined,
    detach: followed ? detach : undefined,
  };
}
