/** Why a computer did not do what it was asked, in words for the person, with the HTTP status that says the same. */
export class Problem extends Error {
  readonly status: 400 | 403 | 404 | 409 | 413 | 500 | 507;

  constructor(status: Problem["status"], message: string) {
    super(message);
    this.status = status;
  }
}
