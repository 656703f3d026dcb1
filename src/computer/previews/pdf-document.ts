/** Limits the search for scripts, because searching thousands of pages would delay the preview by seconds. */
const MAX_SEARCHED_PAGES = 100;

/** Starts loading a PDF with pdf.js. The caller must call `destroy` on the returned loading task. */
export async function openPdf(url: string) {
  // The legacy build also runs in the older web views of phones.
  const [pdfjs, worker, { PdfDataFactory }] = await Promise.all([
    import("pdfjs-dist/legacy/build/pdf.mjs"),
    import("pdfjs-dist/legacy/build/pdf.worker.min.mjs?url"),
    import("./pdf-data"),
  ]);
  pdfjs.GlobalWorkerOptions.workerSrc = worker.default;
  return pdfjs.getDocument({ url, BinaryDataFactory: PdfDataFactory });
}

/**
 * Whether the document or one of its first pages may contain scripts. Resolves to true if pdf.js cannot read the file,
 * but to false if the PDF needs a password, because only the browser's viewer can ask for it.
 */
export async function mayHaveScripts(url: string): Promise<boolean> {
  const loading = await openPdf(url);
  try {
    const pdf = await loading.promise;
    if (await pdf.hasJSActions()) return true;
    const numbers = Array.from({ length: Math.min(pdf.numPages, MAX_SEARCHED_PAGES) }, (_, index) => index + 1);
    const actions = await Promise.all(numbers.map(async (number) => (await pdf.getPage(number)).getJSActions()));
    return actions.some(Boolean);
  } catch (error) {
    return !(error instanceof Error && error.name === "PasswordException");
  } finally {
    await loading.destroy();
  }
}
