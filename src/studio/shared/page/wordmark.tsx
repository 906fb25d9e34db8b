import icon from '../../icon.svg';

export const Wordmark = ({ title }: { readonly title: string }) => (
  <>
    <img src={icon} alt="" width="22" height="22" />
    <b>Zembrick</b>
    <span>{title}</span>
  </>
);
