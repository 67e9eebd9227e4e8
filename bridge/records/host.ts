/** Small records that only the bridge carries. */

export type LogLevel = 'info' | 'warn' | 'error' | 'debug';

export interface LogEntry {
  scope: string;
  level: LogLevel;
  message: string;
  detail?: Record<string, unknown>;
}

export interface ApiRequest {
  method?: string;
  headers?: Record<string, string>;
  body?: string;
}

export interface ApiReply {
  status: number;
  ok: boolean;
  body: string;
}

/** What this machine can carry at once. */
export interface DeviceBudget {
  tier: 'low' | 'mid' | 'high';
  exportLanes: number;
  busyCores: number;
  analysisThreads: number;
  swEncodersPerEngine: number;
  exportConcurrency: number;
  cores: number;
  memBytes: number;
}

export type ProjectCommand =
  { kind: 'new' | 'open' | 'save' | 'saveAs' } | { kind: 'openRecent'; path: string };

export type StreetProgress =
  { path: string; phase: 'audio' | 'listen' } | { path: string; phase: 'faces'; pct: number };

export interface PickedImage {
  path: string;
  dataUrl: string;
}

export interface MusicFolder {
  folder: string;
  tracks: string[];
}

/** What the host tells the page before its first script. */
export interface HostConfig {
  /** The one backend that the host forwards requests to. */
  backendOrigin: string;
  /** Where the window's own server answers for the local media scheme. */
  mediaBase: string;
  platform: NodeJS.Platform;
  version: string;
}

/** An entry of a menu of the host's, as the page draws it. */
export interface MenuEntry {
  id: string;
  label: string;
  enabled: boolean;
  /** A line parts it from the entries before. */
  apart: boolean;
  /** "Shift+CmdOrCtrl+S" */
  accelerator?: string;
  submenu?: MenuEntry[];
}
