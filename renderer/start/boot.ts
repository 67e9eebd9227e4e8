import '../base.css';

// The window shows its colours first: running the editor's code takes longer than drawing them.
const start = () => void import('./main.tsx');
requestAnimationFrame(() => setTimeout(start));
// A minimised window draws no frames, but its page must answer the host all the same.
setTimeout(start, 100);
