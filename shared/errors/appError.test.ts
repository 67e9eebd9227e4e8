import { expect, it } from 'vitest';
import { appError, isAppError } from './appError.ts';
import { ERROR_CODES, type ErrorCode } from './catalogue.ts';

it('names the catalogue message and the code, never the hint', () => {
  expect(Object.keys(ERROR_CODES)).toHaveLength(28);
  for (const [code, { message }] of Object.entries(ERROR_CODES))
    expect(appError(code as ErrorCode).message).toBe(`${message} (${code})`);
  expect(String(appError('LMX-API-2002'))).toBe(
    "AppError: Couldn't reach the server. Check your connection. (LMX-API-2002)",
  );
});

it('has a cause only when one was given, and keeps that very value', () => {
  const cause = new Error('socket closed');
  expect('cause' in appError('LMX-API-2002', { path: '/api/me' })).toBe(false);
  expect(appError('LMX-API-2002', undefined, cause).cause).toBe(cause);
  expect(isAppError(new Error(appError('LMX-API-2002').message))).toBe(false);
});
