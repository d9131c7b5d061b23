# Finds what the compiler lets pass below src: texts that would reach the program in UTF-8, includes against the arrows
# of ARCHITECTURE.md, and phrases that a plug-in words anew although no text has them (any more).
use strict;
use warnings;

# What a folder may include besides itself. The first name that fits counts.
my $base = 'platform|lib/records|lib/curves';
my $kit = "$base|lib/(drawdb|cadapi|widgets|shared)";
my @arrows = (
  ['platform|lib/records', 'lib/records'], ['lib/curves', 'lib/records'], ['lib/(drawdb|cadapi)', $base],
  ['lib/widgets', "$base|lib/drawdb"], ['lib/plot', "$base|lib/(drawdb|cadapi|widgets)"],
  ['lib/shared', "$base|lib/(cadapi|widgets)"],
  ['lib/(parts|exchange)', $kit], ['lib/takeoff', "$kit|lib/(parts|plot)"], ['lib/piping', "$kit|lib/parts"],
  ['app/cmd(elec|arch)', "$kit|lib/(parts|takeoff)"],
  ['app/(piping|cmdwater|cmdmech)', "$kit|lib/(parts|takeoff|piping)|app/piping"],
  ['app/(sxfio|jwwio|convtools)', "$kit|lib/(exchange|plot)"], ['app/\w+', "$kit|lib/(plot|parts)"],
  ['main/system', "$base|lib/(drawdb|cadapi)"],
  ['main/(window|view|files|server|dialogs|panels)',
   "$base|lib/(drawdb|cadapi|widgets)|main/(system|window|view|files|server|dialogs|panels)"],
  ['main', "$base|lib/(drawdb|cadapi|widgets)"], ['tools', '.*'],
);
my $text = qr/"(?:\\.|[^"\\])*"/s;
my $faults = 0;
my %texts;    # by file
my %phrases;  # of a file that has some, with the rooms whose texts it words

chdir $ARGV[0] or die;
for my $file (split /\n/, `find * -name '*.h' -o -name '*.cpp'`) {
  my $source = do { local (@ARGV, $/) = $file; <> };
  for (@arrows) {
    my ($folder, $others) = @$_;
    next unless $file =~ m{^($folder)/};
    my $own = $1;
    $phrases{$file} = { rooms => "$own|$others" } if $source =~ /\bPhrase \w+\[\]/;
    $faults += print "$file must not include $_\n" for grep { !m{^($own|$others)/} } $source =~ m{^#include "(.*/.*)"}mg;
    last;
  }
  # Comments, single characters and Qt's texts are passed over; texts that follow each other are one.
  while ($source =~ m{//.*|\d'|'(?:\\.|[^'\\])'|u$text|($text(?:\s*$text)*)(_sj)?}g) {
    my ($literal, $converted) = ($1, $2);
    $faults += print "$file lacks _sj behind $literal\n" if ($literal // '') =~ /[^\x00-\x7F]/ && !$converted;
    push @{$texts{$file}}, $literal =~ s/"\s*"|^"|"$//gr if $converted;
  }
  $phrases{$file}{list} = [$source =~ /\{"([^"]*)"_sj,\s*"[^"]*"(?:_sj)?\}/g] if $phrases{$file};
}

for my $file (sort keys %phrases) {
  my ($rooms, $list) = @{$phrases{$file}}{qw(rooms list)};
  my $any = join '|', map { quotemeta } @$list;  # of several at one place the first counts
  my %found;
  for my $other (grep { $_ ne $file && m{^($rooms)/} } keys %texts) {
    $found{$_} = 1 for map { /$any/g } @{$texts{$other}};
  }
  $faults += print "$file words what no text says: $_\n" for grep { !$found{$_} } @$list;
}
exit($faults > 0);
