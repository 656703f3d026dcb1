/** A failed computer operation, with a message for the user and the matching HTTP status. */
export class ComputerError extends Error {
  readonly status: 400 | 403 | 404 | 409 | 413 | 500 | 507;

  constructor(status: ComputerError["status"], message: string) {
    super(message);
    this.status = status;
  }
}
