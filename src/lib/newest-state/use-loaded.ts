import { useEffect, useState } from "react";

type Loaded<Value> =
  | { readonly status: "loading" }
  | { readonly status: "loaded"; readonly value: Value }
  | { readonly status: "failed"; readonly error: unknown };

/** Runs `load`, which must be memoised, whenever it changes. Results of earlier calls are dropped. */
export function useLoaded<Value>(load: () => Promise<Value>): Loaded<Value> {
  const [settled, setSettled] = useState<{ load: typeof load; result: Loaded<Value> }>();
  useEffect(() => {
    let isCurrent = true;
    load().then(
      (value) => isCurrent && setSettled({ load, result: { status: "loaded", value } }),
      (error: unknown) => isCurrent && setSettled({ load, result: { status: "failed", error } }),
    );
    return () => {
      isCurrent = false;
    };
  }, [load]);
  return settled?.load === load ? settled.result : { status: "loading" };
}
