import { Suspense } from "react";
import { lazy } from "@/lib/language/use-language";
import type { PhoneLayoutProps } from "./phone-layout";

/** Loaded on demand, because a desktop window never shows it. */
const PhoneLayout = lazy(() => import("./phone-layout"));

export function PhoneScreens(props: PhoneLayoutProps) {
  return (
    <Suspense>
      <PhoneLayout {...props} />
    </Suspense>
  );
}
