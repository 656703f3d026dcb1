import { useEffect } from "react";
import { useDispatch } from "@/store";

/** While mounted, marks the open chat as hidden behind another screen, so that its new messages stay unread. */
export function CoveredChat() {
  const dispatch = useDispatch();
  useEffect(() => {
    dispatch({ type: "coverChat", on: true });
    return () => dispatch({ type: "coverChat", on: false });
  }, [dispatch]);
  return null;
}
