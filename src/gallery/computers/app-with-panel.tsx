import { useEffect } from "react";
import { MainScreen } from "@/frame/main-screen";
import { useDispatch } from "@/store";

/** The whole app, with the computer panel of the selected bot open. */
export function AppWithPanel() {
  const dispatch = useDispatch();
  useEffect(() => dispatch({ type: "toggleComputer", open: true }), [dispatch]);
  return (
    <div className="min-w-0 flex-1">
      <MainScreen />
    </div>
  );
}
