import { useEffect, useState } from "react";
import { startAnalytics } from "@/lib/analytics/analytics";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { Configuration } from "@/lib/records/config";
import { Button } from "@/ui/button";
import { BrandMark } from "./BrandMark";
import { CapabilitiesProvider } from "./CapabilitiesProvider";

/** The signed-in app. */
export function AppRoot() {
  useEffect(startAnalytics, []);
  return (
    <CapabilitiesProvider>
      <AccountPage />
    </CapabilitiesProvider>
  );
}

function AccountPage() {
  const [profile, setProfile] = useState<Configuration["profile"]>();
  const [isLeaving, setLeaving] = useState(false);
  useEffect(() => {
    fetchLocalApi<Configuration>("/api/config").then((config) => setProfile(config.profile));
  }, []);
  const signOut = () => {
    setLeaving(true);
    void fetchLocalApi("/api/auth/sign-out", { method: "POST" });
  };
  return (
    <main className="flex min-h-full flex-col items-center justify-center gap-4 p-6">
      <BrandMark className="size-10" />
      <h1 className="text-2xl font-semibold">{profile?.name}</h1>
      <p className="text-ink-secondary">{profile?.email}</p>
      <Button size="large" onClick={signOut} busy={isLeaving}>
        Sign out
      </Button>
    </main>
  );
}
