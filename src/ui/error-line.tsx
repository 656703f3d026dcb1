/** An error message beside the control that caused it. Renders nothing for an empty text. */
export function ErrorLine({ text }: { readonly text: string }) {
  if (!text) return null;
  return (
    <p role="alert" className="wrap-anywhere mt-2 text-danger text-sm">
      {text}
    </p>
  );
}
