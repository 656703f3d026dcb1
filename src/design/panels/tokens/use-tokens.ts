import { useContext, useSyncExternalStore } from "react";
import { resolveTokens } from "../../model/tokens/references";
import { tokenTables } from "../../model/tokens/token-modes";
import { DesignSessionContext } from "../../session-context";

const subscribeToNothing = () => () => {};

/** Returns the text of tokens.css; empty if no design is open. */
export function useTokens(): string {
  const document = useContext(DesignSessionContext)?.document;
  return useSyncExternalStore(document?.subscribe ?? subscribeToNothing, () => document?.get().snapshot?.tokens ?? "");
}

/** Replaces a value's references to tokens with their default values, for use outside a board. */
export function useResolvedValue(value: string): string {
  return resolveTokens(value, tokenTables(useTokens()).defaults);
}
