import { type OrganizationBranding, parseOrganizationBranding } from "@shared/organization/branding";
import { useEffect, useMemo, useState } from "react";
import { type OrganizationState, watchOrganization } from "./organization-state";

/** The name and branding of the organisation that manages this desktop, or null. */
export function useOrganizationBranding(): ({ readonly name: string } & OrganizationBranding) | null {
  const [state, setState] = useState<OrganizationState>();
  useEffect(() => watchOrganization(setState), []);
  return useMemo(() => (state ? { name: state.name, ...parseOrganizationBranding(state.branding) } : null), [state]);
}
