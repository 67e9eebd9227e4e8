import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** Two pages: the editor and the hidden overlay page that draws an export's layers. */
export default defineConfig({
  plugins: [react()],
  root: at('./renderer'),
  base: './',
  build: {
    outDir: at('./build/page'),
    emptyOutDir: true,
    target: 'chrome120',
    // The page comes from the local disk: the usual limit would only put a warning into every first start.
    chunkSizeWarningLimit: 1000,
    // Every browser that the window runs on knows it by itself.
    modulePreload: { polyfill: false },
    rollupOptions: {
      input: { index: at('./renderer/index.html'), overlay: at('./renderer/overlay.html') },
    },
  },
});
