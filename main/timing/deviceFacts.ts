/*
 * Collects facts about the computer and writes them as one line of text. `deviceProbes` binds the
 * real sources, `gatherDeviceFacts` reads each with a fallback value, and `formatDeviceFacts`
 * turns the result into `key=value` pairs. The sources are passed in as functions, so they are
 * read only when the facts are gathered.
 */
import { cpus, totalmem } from 'node:os';
import type { DesktopApp, GraphicsDevice, SystemServices } from '../../desktop/types.ts';
import { bounded } from '../../shared/general/bounded.ts';
import { readOr } from '../../shared/general/readOr.ts';
import { type DeviceTier, deviceTier, formatBytes } from '../engine/budget.ts';
import { freeBytes } from '../engine/workFolders.ts';

const GPU_TIMEOUT_MS = 2000;

export interface DeviceFacts {
  tier: DeviceTier;
  platform: string;
  arch: string;
  cpuModel: string;
  cores: number;
  memBytes: number;
  gpu: string | null;
  /**
   * Null means unknown, which is not the same as false: the formatted line then leaves the power
   * out.
   */
  onBattery: boolean | null;
  thermal: string | null;
  freeDiskBytes: number | null;
}

interface DeviceProbes {
  cpus: () => { model: string }[];
  totalMemory: () => number;
  gpu: () => Promise<GraphicsDevice | null>;
  onBattery: () => boolean | null;
  thermal: () => string | null;
  freeDiskBytes: () => number | null;
}

type Device = Pick<DesktopApp, 'path' | 'graphicsDevice'> & { system: Pick<SystemServices, 'onBattery'> };

/** The host's probes; the free space is that of the user-data folder's volume. */
export const deviceProbes = (app: Device): DeviceProbes => ({
  cpus,
  totalMemory: totalmem,
  gpu: () => app.graphicsDevice(),
  onBattery: app.system.onBattery,
  // No system that we run on tells it without native code.
  thermal: () => null,
  freeDiskBytes: () => freeBytes(app.path('userData')),
});

/**
 * The name is optional, so an error, a missing device and an answer later than `timeoutMs` all
 * give null. Gathering the facts thus never waits longer than that for the graphics device.
 */
async function gpuName(ask: DeviceProbes['gpu'], timeoutMs: number): Promise<string | null> {
  try {
    const device = await bounded(ask(), timeoutMs, null);
    // An id that is missing shows as `?`, for example `vendor=4318 device=?`.
    return device ? `vendor=${device.vendorId ?? '?'} device=${device.deviceId ?? '?'}` : null;
  } catch {
    return null;
  }
}

export async function gatherDeviceFacts(
  probes: DeviceProbes,
  gpuTimeoutMs = GPU_TIMEOUT_MS,
): Promise<DeviceFacts> {
  // The empty fallback list leads to 0 cores and the model `unknown`, and the tier is worked out
  // from that 0 too.
  const processors = readOr(probes.cpus, []);
  const memBytes = readOr(probes.totalMemory, 0);
  const onBattery = readOr(probes.onBattery, null);
  return {
    tier: deviceTier({ cores: processors.length, memBytes, onBattery }),
    platform: process.platform,
    arch: process.arch,
    cpuModel: processors[0]?.model.trim() || 'unknown',
    cores: processors.length,
    memBytes,
    gpu: await gpuName(probes.gpu, gpuTimeoutMs),
    onBattery,
    thermal: readOr(probes.thermal, null),
    freeDiskBytes: readOr(probes.freeDiskBytes, null),
  };
}

/**
 * An unknown power or thermal state becomes false and is filtered out, while the free disk space
 * is printed even when it is null. The processor's name is quoted because it may contain spaces,
 * which separate the pairs. The platform, architecture and graphics device aren't part of the
 * line.
 */
export const formatDeviceFacts = (facts: DeviceFacts): string =>
  [
    `tier=${facts.tier}`,
    `cpu=${JSON.stringify(facts.cpuModel)}`,
    `cores=${facts.cores}`,
    `ram=${formatBytes(facts.memBytes)}`,
    facts.onBattery !== null && `power=${facts.onBattery ? 'battery' : 'ac'}`,
    facts.thermal !== null && `thermal=${facts.thermal}`,
    `disk_free=${formatBytes(facts.freeDiskBytes)}`,
  ]
    .filter(Boolean)
    .join(' ');
