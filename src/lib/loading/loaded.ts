import { reasonOf } from "@shared/errors/reason";

/**
 * The state of an asynchronous load. A failed load is not an empty value: `value` is missing if nothing was ever
 * loaded, and a reload keeps the last value, even if it fails. `LoadedView` renders all three states.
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

/** Converts the value, if there is one, and keeps the loading state. */
export function mapLoaded<Value, Result>(loaded: Loaded<Value>, convert: (value: Value) => Result): Loaded<Result> {
  if (loaded.status === "loaded") return { status: "loaded", value: convert(loaded.value) };
  const { value, ...rest } = loaded;
  return value === undefined ? rest : { ...rest, value: convert(value) };
}
