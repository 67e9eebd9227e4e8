import { codedMessage, type ErrorCode } from './catalogue.ts';

export type ErrorDetail = Record<string, unknown>;

/** A failure with a code of the catalogue. It crosses the bridge as text only. */
export class AppError extends Error {
  readonly code: ErrorCode;
  readonly detail: ErrorDetail | undefined;

  constructor(code: ErrorCode, detail?: ErrorDetail, options?: ErrorOptions) {
    super(codedMessage(code), options);
    this.name = 'AppError';
    this.code = code;
    this.detail = detail;
  }
}

export const appError = (code: ErrorCode, detail?: ErrorDetail, cause?: unknown): AppError =>
  new AppError(code, detail, cause === undefined ? undefined : { cause });

export const isAppError = (value: unknown): value is AppError => value instanceof AppError;
