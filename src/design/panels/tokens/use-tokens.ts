import { createContext, useContext, useSyncExternalStore } from "react";
import { tokensOfSelection } from "../../actions/styles";
import { resolveTokens } from "../../model/tokens/references";
import { type TokenLookup, tokenTables } from "../../model/tokens/token-modes";
import { DesignSessionContext } from "../../session-context";

const subscribeToNothing = () => () => {};

/** Returns the text of tokens.css; empty if no design is open. */
export function useTokens(): string {
  const document = useContext(DesignSessionContext)?.document;
  return useSyncExternalStore(document?.subscribe ?? subscribeToNothing, () => document?.get().snapshot?.tokens ?? "");
}

/** Whether a panel shows the selected layers, where tokens have the values of the layers' mode. */
export const ShowsSelectionContext = createContext(false);

/** Returns the values of the tokens on the selected layers, or else their default values. */
export function useTokenValues(): TokenLookup {
  const { defaults } = tokenTables(useTokens());
  const session = useContext(DesignSessionContext);
  return useContext(ShowsSelectionContext) && session ? tokensOfSelection(session) : defaults;
}

/** Replaces a value's references to tokens with the values of `useTokenValues`. */
export function useResolvedValue(value: string): string {
  return resolveTokens(value, useTokenValues());
}
