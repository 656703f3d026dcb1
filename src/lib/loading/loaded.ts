import { reasonOf } from "@shared/errors/reason";

/**
 * What is known of something that is loaded. A failed load is not an empty value: only `value` tells what there is. A
 * reload, and one that fails, keep the last value. `LoadedView` renders all three states.
 */
export type Loaded<Value> =
  | { readonly status: "loading"; readonly value?: Value }
  | { readonly status: "loaded"; readonly value: Value }
  | { readonly status: "failed"; readonly value?: Value; readonly reason: string; readonly error: unknown };

export function failedLoad<Value>(
  error: unknown,
  value?: Value,
  fallback = "That could not be loaded.",
): Loaded<Value> {
  return { status: "failed", error, reason: reasonOf(error) || fallback, ...(value !== undefined && { value }) };
}

/** Converts the value, if there is one. */
export function mapLoaded<Value, Result>(loaded: Loaded<Value>, convert: (value: Value) => Result): Loaded<Result> {
  if (loaded.status === "loaded") return { status: "loaded", value: convert(loaded.value) };
  const { value, ...rest } = loaded;
  return value === undefined ? rest : { ...rest, value: convert(value) };
}
