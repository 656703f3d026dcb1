import { TEXT_STYLE_TOKEN } from "@shared/design/text-styles";
import { useState } from "react";
import { Button } from "@/ui";
import { classNames } from "@/ui/class-names";
import { addToken, setToken } from "../../actions/styles";
import { colorStylesOf } from "../../model/tokens/color-styles";
import { type TokenRow, tokenRows, tokenTables } from "../../model/tokens/token-modes";
import { tokenDisplayName } from "../../model/tokens/variables";
import { useDesignSession } from "../../session-context";
import { Note } from "../properties/section";
import { CopyVariablesMenu } from "./copy-variables-menu";
import { FormField, REPLACE, SmallForm } from "./small-form";
import { StylesPanel } from "./styles-panel";
import { RemoveButton, RowInput, THEME_BADGE, THEME_ROW, ThemeList } from "./theme-list";
import { TokenModesEditor } from "./token-modes-editor";
import { useTokens } from "./use-tokens";

/** The Theme tab, with the modes, the styles, and all tokens that do not belong to a style. */
export function ThemeTokensPanel() {
  const tokens = useTokens();
  const [chosenMode, setMode] = useState("");
  const [isAdding, setAdding] = useState(false);
  const { modes } = tokenTables(tokens);
  const mode = modes.includes(chosenMode) ? chosenMode : "";
  const colors = new Set(colorStylesOf(tokens).map(({ token }) => token));
  const rows = tokenRows(tokens, mode).filter(({ name }) => !TEXT_STYLE_TOKEN.test(name) && !colors.has(name));
  return (
    <div className="min-h-0 flex-1 overflow-y-auto overscroll-contain">
      <TokenModesEditor modes={modes} mode={mode} onMode={setMode} />
      <StylesPanel mode={mode} />
      <ThemeList
        title="Tokens · tokens.css"
        addLabel="Add token"
        onAdd={() => setAdding(true)}
        action={<CopyVariablesMenu tokens={tokens} />}
        form={isAdding && <AddTokenForm mode={mode} onClose={() => setAdding(false)} />}
        empty={<NoTokens onAdd={() => setAdding(true)} />}
        items={rows}
      >
        {(row) => <TokenListRow key={row.name} {...row} mode={mode} />}
      </ThemeList>
    </div>
  );
}

function NoTokens({ onAdd }: { readonly onAdd: () => void }) {
  return (
    <div className="flex flex-col items-start gap-2 text-sm">
      <p className="font-medium">Theme tokens</p>
      <Note>
        Colors, sizes and fonts every artboard can use as var(--name). Ask the agent to make a theme, or add one here.
      </Note>
      <Button onClick={onAdd}>Add token</Button>
    </div>
  );
}

function TokenListRow({ name, value, inherited, mode }: TokenRow & { readonly mode: string }) {
  const session = useDesignSession();
  return (
    <div className={classNames(THEME_ROW, inherited && "not-focus-within:text-ink-secondary not-focus-within:italic")}>
      <span aria-hidden className={THEME_BADGE}>
        Aa
      </span>
      <span title={name} className="w-0 flex-1 truncate px-1">
        {tokenDisplayName(name)}
      </span>
      <RowInput
        label={`${name} value`}
        value={value}
        className="text-xs tabular-nums"
        onCommit={(text) => setToken(session, name, text, mode)}
      />
      {inherited ? (
        <span className="w-6" />
      ) : (
        <RemoveButton label={`Remove ${name}`} onClick={() => setToken(session, name, null, mode)} />
      )}
    </div>
  );
}

function AddTokenForm({ mode, onClose }: { readonly mode: string; readonly onClose: () => void }) {
  const session = useDesignSession();
  const [typedName, setTypedName] = useState("");
  const [value, setValue] = useState("");
  const name = tokenDisplayName(typedName.trim());
  const isTaken = tokenRows(useTokens(), mode).some((row) => row.name === `--${name}` && !row.inherited);
  function submit() {
    addToken(session, `--${name}`, value, mode);
    onClose();
  }
  return (
    <SmallForm
      action={isTaken ? REPLACE : undefined}
      isValid={/^[a-z\u0080-\uffff][\w\u0080-\uffff-]*$/i.test(name) && value.trim() !== ""}
      onSubmit={submit}
      onCancel={onClose}
    >
      <FormField autoFocus label="Token name" placeholder="brand" value={typedName} onChange={setTypedName} />
      <FormField label="Token value" placeholder="#e8407f" value={value} onChange={setValue} />
    </SmallForm>
  );
}
