import { useEffect } from "react";
import { useDispatch } from "@/store";

/** Tells the store that the open chat cannot be seen while the calling component is mounted, so that it stays unread. */
export function useCoveredChat(): void {
  const dispatch = useDispatch();
  useEffect(() => {
    dispatch({ type: "coverChat", on: true });
    return () => dispatch({ type: "coverChat", on: false });
  }, [dispatch]);
}
