import type { RequestHandlers } from './hostBridge.ts';

export const accountRequests = () =>
  ({
    getDemoKey: () => process.env.DEMO_ACCESS_KEY ?? '',
  }) satisfies Partial<RequestHandlers>;
