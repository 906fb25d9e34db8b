import { activeSocials } from '../communityLinks.ts';

export function SocialLinks() {
  const links = activeSocials();
  return (
    <nav class="social-links" aria-label="Community and social links" hidden={links.length === 0}>
      {links.map(({ label, url }) => (
        <a
          key={label}
          href={url}
          target="_blank"
          rel="noopener noreferrer"
          aria-label={`${label} (opens in your browser)`}
        >
          {label}
        </a>
      ))}
    </nav>
  );
}
