import { currentBrand } from "@/lib/brand/brand";

/** The brand's logo, or the default mark in the current text colour. */
export function BrandMark({ className }: { readonly className?: string }) {
  const { logo } = currentBrand();
  if (logo) return <img src={logo} alt="" className={className} />;
  return (
    <svg viewBox="0 0 20 20" aria-hidden="true" className={className}>
      <circle cx="10" cy="10" r="7.25" fill="none" stroke="currentColor" strokeWidth="2.5" />
      <circle cx="15.1" cy="4.9" r="3.6" className="fill-accent stroke-app" strokeWidth="1.6" />
    </svg>
  );
}
