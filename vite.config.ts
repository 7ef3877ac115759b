import { resolve } from 'node:path';
import react from '@vitejs/plugin-react';
import { defineConfig, normalizePath, type Plugin } from 'vite';
import { VitePWA } from 'vite-plugin-pwa';
import { nameChunks } from './scripts/chunks.ts';
import { fillLegalPages } from './scripts/legalPages.ts';
import { offlineFiles } from './scripts/offlineFiles.ts';

const services = `http://localhost:${process.env.PORT ?? 4174}`;

/** What `npm start`, the journeys and the measurements build must not reach the services of a release. */
const leaveReleaseSettings: Plugin = {
  name: 'velunor:leave-release-settings',
  config: (_, { mode }) => (mode === 'stand-in' ? { envDir: false } : undefined),
};

export default defineConfig({
  plugins: [
    leaveReleaseSettings,
    // Component documents are made in a worker, where the refreshing of components can't run.
    react({ exclude: [/\/node_modules\//, /\/src\/print\//, /Pdf\.tsx$/] }),
    offlineFiles(),
    fillLegalPages(),
    VitePWA({
      strategies: 'injectManifest',
      srcDir: 'src/app/installed',
      filename: 'sw.ts',
      injectRegister: null,
      // It has a build of its own, which tells each step.
      integration: { configureCustomSWViteBuild: (build) => void (build.logLevel = 'error') },
      manifest: {
        name: 'Velunor',
        short_name: 'Velunor',
        description: 'Da coordenada ao documento: memorial, planta e SIGEF no celular.',
        lang: 'pt-BR',
        theme_color: '#050f1e',
        background_color: '#050f1e',
        display: 'standalone',
        orientation: 'portrait',
        start_url: '/',
        icons: [
          { src: '/icon-192.png', sizes: '192x192', type: 'image/png' },
          { src: '/icon-512.png', sizes: '512x512', type: 'image/png' },
          { src: '/icon-maskable-512.png', sizes: '512x512', type: 'image/png', purpose: 'maskable' },
        ],
      },
      injectManifest: {
        // From import to delivered documents everything works without a network, so everything is kept.
        globPatterns: ['**/*.{html,js,mjs,css,svg,png,jpg,wasm,ttf,json,ods,ODS,rtf,txt,doc,docx}'],
        maximumFileSizeToCacheInBytes: 30 * 1024 * 1024,
        // Names of files that tell their content.
        dontCacheBustURLsMatching: /^assets\//,
      },
    }),
  ],
  // The PDF engines are large by nature and come on demand.
  build: {
    // The oldest browsers that serve; public/browserFloor.js tells the others.
    target: ['chrome111', 'edge111', 'firefox121', 'safari16.4'],
    chunkSizeWarningLimit: 1500,
    rolldownOptions: {
      output: {
        codeSplitting: {
          groups: [{ debugName: 'chunks', name: nameChunks(normalizePath(resolve('src/app/main.tsx'))) }],
        },
      },
    },
  },
  worker: { format: 'es' },
  server: { proxy: { '/backend': services, '/world': services } },
});
