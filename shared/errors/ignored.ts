/**
 * The handler of a rejection of which nobody has to learn, with the reason why:
 * `markRead().catch(ignored("the next view marks it again"))`. The second argument is what the promise resolves to.
 */
export function ignored(reason: string): () => undefined;
export function ignored<Value>(reason: string, value: Value): () => Value;
export function ignored(_reason: string, value?: unknown): () => unknown {
  return () => value;
}
