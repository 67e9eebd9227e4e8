import { createRoot } from 'react-dom/client';
import '../tokens.css';

createRoot(document.getElementById('root')!).render(<main>Tessary</main>);
