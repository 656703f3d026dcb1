import { useEffect } from "react";
import { useDispatch } from "@/store";

/** While it is mounted, the open chat cannot be seen, so that its new messages stay unread. */
export function CoveredChat() {
  const dispatch = useDispatch();
  useEffect(() => {
    dispatch({ type: "coverChat", on: true });
    return () => dispatch({ type: "coverChat", on: false });
  }, [dispatch]);
  return null;
}
