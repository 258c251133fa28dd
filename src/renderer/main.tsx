import { createRoot } from 'react-dom/client';
import { applyTheme } from './lib/theme.ts';
import { FirstLook } from './screens/first-look.tsx';
import './styles.css';

applyTheme();
const root = document.getElementById('root');
if (!root) throw new Error('The page has no root element');
createRoot(root).render(<FirstLook />);
