import { useOrganizationBranding } from "@/lib/organization/use-organization-branding";

/** The logo of the organization that manages this desktop. Renders nothing if there is none. */
export function OrganizationLogo({ compact = false }: { readonly compact?: boolean }) {
  const brand = useOrganizationBranding();
  if (!brand?.logo) return null;
  return (
    <div className="flex min-w-0 items-center gap-2" title={brand.name}>
      <img src={brand.logo} alt={`${brand.name} logo`} className="size-6 shrink-0 object-contain" />
      {!compact && <span className="truncate text-ink-secondary text-sm">{brand.name}</span>}
    </div>
  );
}
